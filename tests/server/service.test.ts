/*
 * Drives a training server over HTTP as phones do, and checks what it answers, refuses and keeps.
 * A phone made by newPhone has its own session; its ask returns the raw answer for checks of
 * status and headers, while get throws on a refusal and converts the body. One server with shared
 * state serves nearly all of the tests, so it is reset before each. Its controls enrol trainees,
 * disturb calls and show what was recorded, either directly or through requests from outside.
 */
import { request } from 'node:http'
import { afterAll, beforeEach, describe, expect, test } from 'vitest'
import type { InputsOf, OutputsOf } from '@/records/serverAction'
import { serverActions } from '@/records/serverActions'
import type { ActionName } from '../../server/controls'
import { CREDENTIALS } from '../support/credentials'
import { phoneFetch, remoteControls, startTrainingServer } from '../support/trainingServer'

const server = await startTrainingServer({ controls: true })
afterAll(() => server.close())
beforeEach(() => server.controls.reset())

type Inputs<Name extends ActionName> = Partial<InputsOf<(typeof serverActions)[Name]>>
type Outputs<Name extends ActionName> = OutputsOf<(typeof serverActions)[Name]>

function newPhone() {
  // Each phone gets a fetch of its own, so two of them can be logged in side by side, even as the
  // same trainee.
  const fetch = phoneFetch()

  async function send(path: string, body: string, version = '') {
    const response = await fetch(`${server.url}/${path}`, {
      method: 'POST',
      body,
      headers: { 'X-Action-Version': version },
    })
    return {
      status: response.status,
      user: response.headers.get('X-User'),
      encoding: response.headers.get('Content-Encoding'),
      body: await response.json(),
    }
  }

  const ask = <Name extends ActionName>(name: Name, inputs: Inputs<Name>) =>
    send(serverActions[name].path, JSON.stringify(inputs), serverActions[name].version)

  async function get<Name extends ActionName>(name: Name, inputs: Inputs<Name>) {
    const { status, body } = await ask(name, inputs)
    // The status opens the error's text, so a test can expect a 403 by looking for that number in
    // the message.
    if (status !== 200) throw new Error(`${status}: ${body.message}`)
    return serverActions[name].outputs.fromWire(body) as Outputs<Name>
  }

  return { send, ask, get }
}

const { 7: elena, 8: jomar } = CREDENTIALS

async function phoneOf(login: Inputs<'DoLogin'>) {
  const phone = newPhone()
  expect(await phone.get('DoLogin', login)).toEqual({ IsValid: true, Message: '' })
  return phone
}

const idsOf = (courses: { Moodle_Course_Id: number }[]) => courses.map((course) => course.Moodle_Course_Id)

describe('login', () => {
  test('lasts until logout, and every answer tells whose it is', async () => {
    const phone = newPhone()
    expect(await phone.ask('GetRequestDomain', {})).toMatchObject({ status: 401, user: null })
    expect((await phone.ask('DoLogin', elena)).user).toBe('{"id":7,"roles":["TARVO_User"]}')
    expect(await phone.ask('GetRequestDomain', {})).toMatchObject({
      user: '{"id":7,"roles":["TARVO_User"]}',
      body: { Domain: server.url.replace('http://', '') },
    })
    expect((await phone.ask('DoLogout', {})).user).toBeNull()
    expect((await phone.ask('GetRequestDomain', {})).status).toBe(401)
  })

  test.each([
    ['another code', { ...elena, Token: '12346' }],
    ['no code', { ...elena, Token: '' }],
    ['the password of somebody else', { ...elena, Password: jomar.Password }],
    ['nothing at all', {}],
  ])('is refused with %s', async (_, login) => {
    const phone = newPhone()
    // A refused login is still an answer with status 200, as get would throw otherwise; the 401
    // after it shows that no session was begun.
    expect(await phone.get('DoLogin', login)).toMatchObject({ IsValid: false, Message: expect.stringMatching(/wrong/) })
    expect((await phone.ask('GetRequestDomain', {})).status).toBe(401)
  })
})

test('a request that does not fit is refused with a message', async () => {
  const phone = await phoneOf(elena)
  const { path, version } = serverActions.Sync_TAVR_Chapter_ALL
  // In turn: a foreign version, cut-off JSON, a list in place of an object, a value of the wrong
  // type, a body that is too large, an unknown action, and log calls with unfit lines or no
  // version. The session must outlast them all, which the user in the answers shows.
  const requests: [path: string, body: string, version: string, status: number][] = [
    [path, '{"MoodleCourseId":501}', 'another version', 400],
    [path, '{"MoodleCourseId":', version, 400],
    [path, '[]', version, 400],
    [path, '{"MoodleCourseId":"Ramp Safety"}', version, 400],
    [path, `"${'x'.repeat(17 * 1024 * 1024)}"`, version, 413],
    ['screenservices/TARVO_CS/ActionToString', '{}', version, 404],
    ['screenservices/log', '{"lines":"all"}', version, 400],
    ['screenservices/log', '{"lines":[]}', '', 400],
  ]
  for (const [path, body, version, status] of requests) {
    expect(await phone.send(path, body, version)).toMatchObject({
      status,
      user: '{"id":7,"roles":["TARVO_User"]}',
      body: { message: expect.stringMatching(/\w/) },
    })
  }
  expect(idsOf((await phone.get('Sync_TAVR_Chapter_ALL', { MoodleCourseId: 501 })).Moodle_ChapterList)).toHaveLength(4)
})

test('the session’s cookie is for the client alone, and goes over HTTPS but on the same machine', async () => {
  const { path, version } = serverActions.DoLogin
  // The third host begins with localhost but is another machine, so a comparison of the beginning
  // alone would not do.
  for (const [Host, isSecure] of [
    ['localhost:8080', false],
    ['training.test', true],
    ['localhost.training.test', true],
  ] as const) {
    // Node's own request sends the Host header as given, and the server goes by that header. The
    // body is drained with resume, since only the cookie is wanted.
    const cookie = await new Promise<string>((resolve, reject) =>
      request(`${server.url}/${path}`, { method: 'POST', headers: { Host, 'X-Action-Version': version } }, (response) =>
        resolve(String(response.resume().headers['set-cookie'])),
      )
        .on('error', reject)
        .end(JSON.stringify(elena)),
    )
    expect(cookie).toMatch(/; HttpOnly; SameSite=Strict/)
    expect(cookie.includes('; Secure'), Host).toBe(isSecure)
  }
})

test('no other site may call in a trainee’s name', async () => {
  // Browsers don't send a header such as X-Action-Version to another site without asking first
  // with OPTIONS. A refusal that names no allowed origin keeps the real call from being sent.
  const response = await fetch(`${server.url}/${serverActions.DoLogout.path}`, {
    method: 'OPTIONS',
    headers: { Origin: 'https://elsewhere.test', 'Access-Control-Request-Headers': 'x-action-version' },
  })
  expect(response.ok).toBe(false)
  expect(response.headers.get('Access-Control-Allow-Origin')).toBeNull()
})

describe('what a trainee did', () => {
  const quiz = 50101

  /** The questions of a quiz with the right choice, or with a wrong one. */
  async function answers(phone: ReturnType<typeof newPhone>, isRight: (index: number) => boolean) {
    const { Moodle_Questionlist } = await phone.get('Sync_TAVR_Question_Practice_ALL', { MoodleQuizId: quiz })
    const ids = Moodle_Questionlist.map((question) => question.Moodle_QuestionId)
    const { Moodle_AnswerList } = await phone.get('Sync_TAVR_Answer_Practice_ALL', { MoodleQuestionIdList: ids })
    return ids.map((id, index) => {
      // The comparison with 0 comes first, and its result is then compared with isRight, so this
      // finds either a right choice or a wrong one. The answer is the text of the choice, not its
      // id.
      const choice = Moodle_AnswerList.find(
        ({ Moodle_QuestionId, Fraction }) => Moodle_QuestionId === id && Fraction > 0 === isRight(index),
      )
      return { MoodleQuestionId: String(id), MoodleAnswer: choice?.Answer ?? '' }
    })
  }

  test('is scored, and is nobody else’s', async () => {
    const [first, second] = [await phoneOf(elena), await phoneOf(jomar)]
    // The first rightOnes questions are answered rightly and the others wrongly, so an attempt
    // scores exactly rightOnes points.
    const attempt = async (rightOnes: number, UserAttemptId: number) => ({
      LocalAnswerList: await answers(first, (index) => index < rightOnes),
      Moodle_QuizId: quiz,
      UserAttemptId,
      ISpassed: rightOnes > 2,
    })
    // The server doesn't know quiz 99. It leaves this attempt out of the successful ones and
    // reports the practice as not fully successful, but that is no error, and the two other
    // attempts are kept.
    const unknown = { LocalAnswerList: [], Moodle_QuizId: 99, UserAttemptId: 8, ISpassed: true }
    expect(
      await first.get('SyncAllProgress', {
        LearnList: [{ AttemptId: 5, MoodleCourseId: 501, MoodleScromId: 50102, Status: 1 }],
        PracticeList: [await attempt(1, 6), await attempt(3, 7), unknown],
      }),
    ).toMatchObject({
      LearnSuccessfullList: [{ ScormId: 50102, AttemptId: 5 }],
      PracticeSuccessfullList: [quiz, quiz],
      IsSuccessfullPractice: false,
      ISError: false,
    })

    const scores = { Moodle_QuizIdList: [quiz, 99] }
    // Scores are ordered from the best down, whatever the order of the attempts: 1 and then 3
    // points give 3, 1, and 0 for the place not yet filled.
    expect((await first.get('SyncTopScore_All', scores)).TARVO_TopScoresList).toEqual([
      { Id: 0, UserId: 7, Moodle_QuizId: quiz, Top1Score: 3, Top2Score: 1, Top3Score: 0, AttemptsInWeb: 2 },
    ])
    expect((await second.get('SyncTopScore_All', scores)).TARVO_TopScoresList).toEqual([])
    const learned = async (phone: typeof first) =>
      (await phone.get('UpdateMobileStatus', { MoodleCourseId: 501 })).ScormIdStatusList.map(({ Status }) => Status)
    expect(await learned(first)).toEqual([0, 1, 0, 0])
    expect(await learned(second)).toEqual([0, 0, 0, 0])
  })

  test('can be gone on with on another phone until it is submitted', async () => {
    const [first, second] = [await phoneOf(elena), await phoneOf(elena)]
    const all = await answers(first, () => true)
    // Two answers go out from the first phone and the remaining ones from the second. Only both
    // parts together can reach the full score below.
    const [sent, others] = [all.slice(0, 2), all.slice(2)]
    await first.get('SubmitQuizAnswers', { Moodle_QuizId: quiz, IsOngoing: true, LocalAnswerList: sent })

    const resumed = await second.get('GetQuizData', { moodle_QuizId: quiz })
    expect(resumed).toMatchObject({ HasAnswers: true, IsAttemptFinished: false })
    expect(resumed.UserAnswerList.map((answer) => [answer.Answer, answer.IsCorrectAnswer])).toEqual(
      sent.map(({ MoodleAnswer }) => [MoodleAnswer, true]),
    )

    await second.get('SubmitQuizAnswers', {
      Moodle_QuizId: quiz,
      IsOngoing: true,
      IsSubmit: true,
      LocalAnswerList: others,
    })
    const isUnderWay = async () => (await first.get('GetQuizData', { moodle_QuizId: quiz })).HasAnswers
    expect(await isUnderWay()).toBe(false)
    const { TARVO_TopScoresList } = await first.get('SyncTopScore_All', { Moodle_QuizIdList: [quiz] })
    expect(TARVO_TopScoresList[0]?.Top1Score).toBe(all.length)

    await first.get('SubmitQuizAnswers', { Moodle_QuizId: quiz, IsOngoing: true, LocalAnswerList: sent })
    expect(await isUnderWay()).toBe(true)
    // An attempt made offline closes the one under way too, even though it comes through
    // SyncAllProgress and not through a submission.
    const offline = { LocalAnswerList: others, Moodle_QuizId: quiz, UserAttemptId: 9, ISpassed: false }
    await second.get('SyncAllProgress', { PracticeList: [offline] })
    expect(await isUnderWay()).toBe(false)
  })

  test('is kept of a feedback form that the server knows', async () => {
    const phone = await phoneOf(elena)
    const LocalFeedbackList = [{ MoodleFeedbackItemId: '5010101', Feedbackanswer: '1', Type: 3 }]
    expect(await phone.get('SubmitFeedBackData', { feedbackId: 50101, LocalFeedbackList })).toEqual({
      IsSuccessful: true,
    })
    expect(await phone.get('SubmitFeedBackData', { feedbackId: 99, LocalFeedbackList })).toEqual({
      IsSuccessful: false,
    })
    expect(server.controls.feedback(7, 50101)).toEqual([LocalFeedbackList])
    expect(server.controls.feedback(8, 50101)).toEqual([])
  })

  test('opens a test that waits for the learning part', async () => {
    const phone = await phoneOf(elena)
    const questions = () => phone.get('Sync_TAVR_Question_Test_ALL', { MoodleQuizId: 50851, MoodleCourseId: 508 })
    // The first chapter alone is not enough. Until the second is done as well, the test is
    // answered with status 200 and empty lists, and not refused.
    await phone.get('SyncProgress', { Moodle_Course_Id: 508, Moodle_Activity_Id: 50801, Status: 1 })
    expect(await questions()).toMatchObject({ Issuccessfull: false, Moodle_Questionlist: [], Moodle_AnswerList: [] })
    await phone.get('SyncProgress', { Moodle_Course_Id: 508, Moodle_Activity_Id: 50802, Status: 1 })
    expect((await questions()).Moodle_Questionlist[0]).toMatchObject({ Moodle_QuizId: 50851, Userid: 7 })
  })
})

test('a rule that comes back from a phone is judged by what the trainee did', async () => {
  const phone = await phoneOf(elena)
  const { GetMdlCourseModules } = await phone.get('GetMdlCourseModules', {})
  // Rules nest: c holds conditions or further groups, and op joins them. "&" asks for all of them,
  // "|" for at least one, and "!|" for none.
  const rule = (op: string, ...c: object[]) => JSON.stringify({ op, c })
  const quizIs = (e: number) => ({ type: 'completion', cm: 501101, e })
  const [failed, passed] = [quizIs(3), quizIs(2)]
  // Half of the points make 50 percent, which already counts as reaching min. Full marks lie above
  // max, so this condition holds only in the second round.
  const halfRight = { type: 'grade', id: 1501101, min: 50, max: 60 }
  const past = { type: 'date', d: '>=', t: 0 }

  /** Each rule with its verdicts: at first, after learning and a half right quiz, after one that is all right. */
  const verdicts: [rule: string, ...boolean[]][] = [
    [GetMdlCourseModules[0]?.mdl_course_modules.availability ?? '', false, true, true],
    [rule('&', past, failed), false, true, false],
    [rule('|', halfRight, passed), false, true, true],
    [rule('!|', passed, { op: '&', c: [halfRight] }), true, false, false],
    ['', true, true, true],
  ]
  const expectVerdicts = async (time: 1 | 2 | 3) => {
    for (const verdict of verdicts) {
      const [Availability] = verdict
      // The rule stands at index 0, so the rounds 1 to 3 are also the positions of their verdicts.
      expect((await phone.get('CheckAvailability', { Availability })).ISAvailable, Availability).toBe(verdict[time])
    }
  }
  await expectVerdicts(1)
  for (const Moodle_Activity_Id of [50101, 50102, 50103, 50104]) {
    await phone.get('SyncProgress', { Moodle_Course_Id: 501, Moodle_Activity_Id, Status: 1 })
  }
  await phone.get('SubmitTestQuiz', { Moodle_QuizId: 50101, Grade: 2 })
  await expectVerdicts(2)
  await phone.get('SubmitTestQuiz', { Moodle_QuizId: 50101, Grade: 4 })
  await expectVerdicts(3)

  // Cut-off JSON, a list, an unknown type and a condition without a type are refused, and not just
  // judged as unmet.
  for (const Availability of ['{', '[]', rule('&', { type: 'group' }), rule('&', { cm: 'first' })]) {
    expect(await phone.ask('CheckAvailability', { Availability })).toMatchObject({ status: 400 })
  }
})

test('each trainee gets their own courses and data, and nobody else’s', async () => {
  const [first, second] = [await phoneOf(elena), await phoneOf(jomar)]
  const courses = async (phone: typeof first, Userid: number) =>
    idsOf((await phone.get('Sync_TAVR_User_Course', { Userid })).TAVR_User_Course)
  expect(await courses(first, 7)).toEqual([501, 503, 135, 502, 504, 505, 507, 508])
  expect(await courses(second, 8)).toEqual([503, 501, 505, 506])
  // The id in the request has to be that of the session; asking for somebody else's courses ends
  // in 403.
  await expect(courses(first, 8)).rejects.toThrow('403')
  const { GetMdlCourseModules } = await second.get('GetMdlCourseModules', {})
  // The id of a module begins with its course: 501101 divided by 1000 and rounded down gives 501.
  // Course 506 is not in the result although this trainee takes it, as no rule comes for it.
  const coursesWithRules = GetMdlCourseModules.map(({ mdl_course_modules: { id } }) => Math.floor(id / 1000))
  expect(coursesWithRules).toEqual([503, 501, 505])

  const { TARVO_LocalUser } = await second.get('Sync_TARVO_UserExtension', {})
  expect(TARVO_LocalUser).toMatchObject({ UserId: 8, Firstname: 'Jomar', Country: 'Philippines' })
  const fields = { MoodleUserid: TARVO_LocalUser.Moodle_UserId }
  expect((await second.get('UpdateInfoField', fields)).InfoField_list[0]).toMatchObject({ UserId: 8, Value: 'CEB' })
  expect((await first.ask('UpdateInfoField', fields)).status).toBe(403)
})

test('a trainee gets the learning packages of their own courses', async () => {
  const phone = await phoneOf(elena)
  const content = await phone.get('GetScormContent', { Moodle_ScormId: 50101 })
  expect(content).toMatchObject({ DirectoryName: '501-50101', Launch: 'scormcontent/index.html' })
  const { Moodle_ChapterList } = await phone.get('Sync_TAVR_Chapter_ALL', { MoodleCourseId: 501 })
  expect(content.Binary.length).toBe(Moodle_ChapterList[0]?.FileSize)

  const status = async (Moodle_ScormId: number) => (await phone.ask('GetScormContent', { Moodle_ScormId })).status
  expect(await status(50601)).toBe(403)
  expect(await status(99)).toBe(404)
  server.controls.enrol(7, 506)
  expect(await status(50601)).toBe(200)
  // The enrolment above counted at once, without a new login. After the logout the answer is 401,
  // whichever package is asked for.
  await phone.get('DoLogout', {})
  expect(await status(50101)).toBe(401)
  expect(await status(999001)).toBe(401)
})

test.each([
  [64, 64],
  [-1, 1],
  [1e9, 256],
])('the sample for %s kB a second has %s kB', async (MinimumSpeed, size) => {
  // Sizes are held between 1 and 256 kB: -1 becomes 1, 1e9 becomes 256, and 64 stays as asked.
  const phone = await phoneOf(elena)
  expect((await phone.get('GetSampleImage', { MinimumSpeed })).Binary).toHaveLength(size * 1024)
})

test('answers go out compressed, but not the sample, which is to take its time on the line', async () => {
  const phone = await phoneOf(elena)
  expect(await phone.ask('GetScormContent', { Moodle_ScormId: 50101 })).toMatchObject({ status: 200, encoding: 'gzip' })
  // Compression would change how many bytes travel, and with them the time that the sample is to
  // take.
  expect(await phone.ask('GetSampleImage', { MinimumSpeed: 1 })).toMatchObject({ status: 200, encoding: null })
})

describe('the controls', () => {
  test('disturb the next calls of one action only', async () => {
    const phone = await phoneOf(elena)
    const faq = () => phone.ask('Sync_TARVO_FAQ', {})
    // Troubles queue up for their action and are used up in order: two refusals, a slow failure, a
    // cut connection, and then normal answers again. A call of another action takes none of them.
    server.controls.trouble('Sync_TARVO_FAQ', { refuse: 'Not today' }, 2)
    server.controls.trouble('Sync_TARVO_FAQ', { fail: true, slowMs: 80 })
    server.controls.trouble('Sync_TARVO_FAQ', { cutOff: true })
    expect((await phone.ask('GetRequestDomain', {})).status).toBe(200)
    expect(await faq()).toMatchObject({ status: 400, body: { message: 'Not today' } })
    expect((await faq()).status).toBe(400)
    const start = performance.now()
    expect((await faq()).status).toBe(500)
    expect(performance.now() - start).toBeGreaterThan(75)
    // A cut connection gives no status at all, so the fetch itself rejects.
    await expect(faq()).rejects.toThrow()
    expect((await faq()).status).toBe(200)
  })

  test('work from another process, and are closed unless asked for', async () => {
    const controls = remoteControls(server.url)
    const phone = await phoneOf(elena)
    const enrolledAt = async () => (await phone.get('GetEnrolledLastEnrollmentModification', { UserId: 7 })).DateTime
    const before = await enrolledAt()
    await controls.unenrol(7, 501)
    expect((await enrolledAt()) > before).toBe(true)
    expect(idsOf((await phone.get('Sync_TAVR_User_Course', { Userid: 7 })).TAVR_User_Course)).not.toContain(501)
    expect(await controls.calls('Sync_TAVR_User_Course')).toEqual([
      { action: 'Sync_TAVR_User_Course', inputs: { Userid: 7 }, user: 7 },
    ])
    // For log lines the version only has to be present: "any" is taken here, while an empty one is
    // refused with 400 above.
    await phone.send('screenservices/log', '{"lines":[{"module":"Common>Login","text":"No answer"}]}', 'any')
    expect(await controls.log()).toEqual([{ user: 7, module: 'Common>Login', text: 'No answer' }])
    // Plain objects inherit toString, so a lookup of action names must not count inherited ones.
    await expect(controls.trouble('toString' as ActionName, { fail: true })).rejects.toThrow('no action')

    await controls.reset()
    expect(await controls.calls()).toEqual([])
    // The reset ends sessions as well, so a phone has to log in again after it.
    expect((await phone.ask('GetRequestDomain', {})).status).toBe(401)

    // A browser sends a POST with a plain text body to another site without asking first. The
    // Origin header tells that it comes from a foreign page, and the controls answer with 403.
    const page = { method: 'POST', headers: { Origin: 'https://elsewhere.test' }, body: '[]' }
    expect((await fetch(`${server.url}/training/reset`, page)).status).toBe(403)

    const closed = await startTrainingServer()
    await expect(remoteControls(closed.url).reset()).rejects.toThrow()
    await closed.close()
  })
})
