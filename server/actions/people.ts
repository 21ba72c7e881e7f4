import { NO_BYTES } from '@/records/columns'
import { TARVO_Local_FAQ, TARVO_LocalUser } from '@/records/tables'
import { pictureOf } from '../content/catalogue'
import { faq } from '../content/faq'
import { row } from '../content/rows'
import { Refusal } from '../http'
import type { Trainee } from '../trainee'
import type { Visit } from '../visit'
import type { Handlers } from './handler'

const learningServerId = ({ id }: Trainee) => 1000 + id

function logOut(_: object, visit: Visit) {
  visit.logOut()
  return {}
}

export const people = {
  DoLogin({ Username, Password, Token }, visit) {
    const trainee = visit.service.traineeWith(Username, Password, Token)
    if (!trainee) return { IsValid: false, Message: 'User name, password or code is wrong' }
    visit.logIn(trainee)
    return { IsValid: true, Message: '' }
  },

  DoLogout: logOut,
  DoLogout_Login: logOut,

  GetRequestDomain: (_, { host }) => ({ Domain: host }),

  Sync_TARVO_UserExtension: (_, { trainee }) => ({
    TARVO_LocalUser: row(TARVO_LocalUser, {
      ...trainee.person.profile,
      UserId: trainee.id,
      Moodle_UserId: learningServerId(trainee),
      Auth: 'manual',
      EmailAddress: trainee.person.profile.Email,
      ProfilePicture: pictureOf(trainee.id),
    }),
  }),

  UpdateInfoField({ MoodleUserid }, { trainee }) {
    if (MoodleUserid !== learningServerId(trainee)) throw new Refusal(403, "These are another person's data")
    return {
      InfoField_list: Object.entries(trainee.person.fields).map(([FieldName, Value], index) => ({
        Id: trainee.id * 100 + index + 1,
        FieldId: String(index + 1),
        MoodleUserId: MoodleUserid,
        Value,
        FieldName,
        UserId: trainee.id,
      })),
    }
  },

  Sync_TARVO_FAQ: () => ({
    TARVO_LocalFAQ: faq.map(({ question, answer, picture }, index) =>
      row(TARVO_Local_FAQ, {
        Id: index + 1,
        Question: question,
        Answer: answer,
        Image: picture ? pictureOf(picture) : NO_BYTES,
      }),
    ),
  }),
} satisfies Partial<Handlers>
