/*
 * Describes the learning server's JSON answers as `structure` columns, whose `fromWire` turns an
 * answer into a record. The shapes declared first are shared, so one object can stand under
 * several names in `replies`, and a change to it changes them together. A missing or null member
 * takes its column's default, an unknown key is passed over, and a wrong type throws.
 */
import { boolean, listOf, long, text } from '../columns'
import { structure } from './structure'

/** What the learning server's web services answer. The phone never calls them: the service does. */

/** Of these only the id is known. */
const item = structure({ Id: long })

const Failure = structure({ Exception: text(), Errorcode: text(), Message: text() })
/**
 * `Value` has to be a text. A bare 5 under `preferences` throws `preferences: value: Expected a
 * text, got 5`, since each record on the way out puts its own key in front.
 */
const Menu = structure({ Type: text(), Value: text(), Name: text(), Shortname: text() })
const Server = structure({
  Id: long,
  Username: text(),
  Firstname: text(),
  Lastname: text(),
  Fullname: text(),
  Email: text(),
  Department: text(),
  Firstaccess: long,
  Lastaccess: long,
  Auth: text(),
  Suspended: boolean,
  Confirmed: boolean,
  Lang: text(),
  Theme: text(),
  Timezone: text(),
  Mailformat: long,
  Description: text(),
  Descriptionformat: long,
  Country: text(),
  Profileimageurlsmall: text(),
  Profileimageurl: text(),
  Customfields: listOf(Menu),
  Preferences: listOf(Menu),
})
const FeedbackReply = structure({
  Jumpto: long,
  Completed: boolean,
  Completionpagecontents: text(),
  Siteaftersubmit: text(),
})

/**
 * `structure` changes the first letter of attributes, not these names: `Errorcode` is read from
 * `errorcode`, while `errorList` starts small already and stays.
 */
export const replies = {
  IS_LoginResponse: structure({ Error: text(), Errorcode: text() }),
  Error: Failure,
  warnings: structure({ errorList: listOf(Failure) }),
  WarningItem: Failure,
  Server,
  Menu,
  PostServerResponse2: structure({ Users: listOf(Server) }),

  IS_GetCourseDetailsResponse: structure({ Courses: listOf(item) }),
  IS_CoursisItem: item,
  IS_SummaryfileItem: structure({
    Filename: text(),
    Filepath: text(),
    Filesize: long,
    Fileurl: text(),
    Timemodified: long,
    Mimetype: text(),
    Isexternalfile: boolean,
  }),
  IS_ContactItem: structure({ Id: long, Fullname: text() }),
  IS_FilterItem: structure({ Filter: text(), Localstate: long, Inheritedstate: long }),
  IS_CourseformatoptionItem: structure({ Name: text(), Value: text() }),

  PracticeStartAttempt_APIResponse: structure({ Attempt: item }),
  Attempt: item,
  SendQuestionAnswer3Response: structure({ State: text(), Warnings: listOf(Failure) }),
  QuizFinishAttemptResponse: structure({ State: text() }),
  SubmitFeedbackRespones_ApiResponse: FeedbackReply,
  SubmitFeedbackRespones_ApiResponse2: FeedbackReply,
  SubmitFeedbackRespones_ApiResponse3: structure({ Grade: long, Attempt: item, Questions: listOf(item) }),
  Attempt2: item,
  Multichoice: item,

  IS_GetScormDataResponse: structure({ Scorms: listOf(item) }),
  IS_ScormItem: item,
  GetActivitiesStatusResponse: structure({ Statuses: listOf(item) }),
  StatusItem2: item,
  GetCMID_APIResponse: structure({ Statuses: listOf(item) }),
  StatusItem: item,
  OverrideActivityCompletion_APIResponse: item,
}
