/*
 * Covers the way from the login to the list of courses, and what happens to both when the server
 * fails, the network goes, trainees take turns on a phone or a second window is open. The tests
 * change the server's side through `server.controls` or `changeCourses` and then make the app look
 * again, by a reload, by reopening the list or by a return of the network. Accounts are numbers
 * there: 7 is Elena, 8 Jomar and 9 Ingrid. What the phone has stored outlives reloads and logouts,
 * so several tests check that it neither gets lost nor shows up for the wrong trainee.
 */
import type { BrowserContext, Page } from '@playwright/test'
import {
  courseNames,
  ELENA,
  expect,
  fillIn,
  INGRID,
  JOMAR,
  logIn,
  logOut,
  openMenu,
  readyForOffline,
  settled,
  startDownload,
  test,
} from './phone'

const ELENAS_COURSES = 8
/**
 * In the order of the screen, since `toHaveText` compares an array entry by entry.
 */
const JOMARS_COURSES = [
  'Fire Extinguishers and Evacuation',
  'Passenger Assistance',
  'Ramp Safety',
  'Winter Operations 2025',
]

test('a login needs a network, is sent once, and opens the trainee’s courses', async ({ page, server }) => {
  await page.goto('/TARVO/')
  await readyForOffline(page)
  await fillIn(page, ELENA)
  await page.context().setOffline(true)
  await page.getByRole('button', { name: 'Login' }).click()
  await expect(page.getByText('Offline:  Network not available')).toBeVisible()
  // Without a name `calls` covers every method, so nothing at all has reached the server yet.
  expect(server.controls.calls()).toEqual([])

  await page.context().setOffline(false)
  // Slow enough for the second Enter to fall into the first login, which must not send another
  // one.
  server.controls.trouble('DoLogin', { slowMs: 300 })
  await page.getByLabel('Username').press('Enter')
  await page.keyboard.press('Enter')
  await expect(courseNames(page)).toHaveCount(ELENAS_COURSES)
  expect(server.controls.calls('DoLogin').map((call) => call.inputs.Token)).toEqual(['12345'])
})

test('a refused or failed login says why and can be tried again', async ({ page, server }) => {
  await page.goto('/TARVO/Login')
  await logIn(page, { ...ELENA, password: 'wrong' })
  await expect(page.locator('ion-toast')).toContainText(/password/i)
  // Meets only the next login; the one after it goes through.
  server.controls.trouble('DoLogin', { fail: true })
  await logIn(page)
  await expect(page.locator('ion-toast')).toContainText('The server has a problem')
  await logIn(page)
  await expect(courseNames(page)).toHaveCount(ELENAS_COURSES)
})

test('trainees who share a phone each see their own courses and name', async ({ page, server }) => {
  await page.goto('/TARVO/')
  await logIn(page, ELENA)
  await expect(courseNames(page)).toHaveCount(ELENAS_COURSES)
  await logOut(page)

  await logIn(page, JOMAR)
  await expect(courseNames(page)).toHaveText(JOMARS_COURSES)
  // One of Jomar's courses has expired, and the notice has to be closed before the menu can be
  // used.
  await page.getByRole('button', { name: 'Ok' }).click()
  await openMenu(page)
  await expect(page.getByText('Jomar Reyes')).toBeVisible()
  // Gives the sign for logging out enough time to be seen.
  server.controls.trouble('DoLogout', { slowMs: 1500 })
  await page.getByText('Logout').click()
  await expect(page.getByLabel('Logging out')).toBeVisible()

  await logIn(page, ELENA)
  await expect(courseNames(page)).toHaveCount(ELENAS_COURSES)
  await openMenu(page)
  await expect(page.getByText('Elena Vidal')).toBeVisible()
})

/** From then on the server's list of courses is another one. */
const changeCourses = (page: Page, change: (courses: object[]) => object[]) =>
  page.route(/Sync_TAVR_User_Course/, async (route) => {
    // The real server is asked and keeps count of the call; only the list in its answer is
    // replaced, while status and headers stay. When a page gets a second `change`, Playwright
    // prefers the newer handler, which again starts from the server's own list.
    const response = await route.fetch()
    const { TAVR_User_Course } = await response.json()
    await route.fulfill({ response, json: { TAVR_User_Course: change(TAVR_User_Course) } })
  })

test('each trainee is told once of expired courses, again when another one has expired, and not of a renewed one', async ({
  page,
  server,
}) => {
  const notice = page.getByRole('dialog').filter({ hasText: 'Course expired' })
  // Leaves the list for another screen and comes back, so that it is opened anew without a new
  // login. `settled` is awaited before each next step on the screen.
  const reopenList = async () => {
    await openMenu(page)
    await page.getByText('FAQ').click()
    await settled(page)
    await openMenu(page)
    await page.getByText('My Courses').click()
    await settled(page)
    await expect(courseNames(page)).toHaveCount(JOMARS_COURSES.length)
  }
  await page.goto('/TARVO/')
  await logIn(page, JOMAR)
  await notice.getByRole('button', { name: 'Ok' }).click()
  await logOut(page)
  await logIn(page, JOMAR)
  // A new login shows the notice again, whereas reopening the list within the same login does not.
  await notice.getByRole('button', { name: 'Ok' }).click()
  await reopenList()
  await expect(notice).toBeHidden()
  await changeCourses(page, (courses) => courses.map((course) => ({ ...course, Validity: 0, CourseImage: '' })))
  // Jomar's list keeps its length, so this adds no course; it is a change on the server that gives
  // the app cause to fetch the list again.
  server.controls.enrol(8, 501)
  await reopenList()
  await expect(page.getByText('Expired', { exact: true })).toHaveCount(JOMARS_COURSES.length)
  await expect(page.getByText('No image found')).toHaveCount(JOMARS_COURSES.length)
  // More courses have expired than the trainee was told of, so the notice comes once more.
  await expect(notice).toBeVisible()
  await changeCourses(page, (courses) => courses.map((course) => ({ ...course, Validity: 9 })))
  server.controls.enrol(8, 502)
  await page.reload()
  await expect(page.getByText('Expired', { exact: true })).toHaveCount(0)
  await expect(notice).toBeHidden()
})

test('a course that has expired for good opens nothing, and can be removed from the phone', async ({
  page,
  server,
}) => {
  await page.goto('/TARVO/')
  await logIn(page)
  await startDownload(page, 'Passenger Assistance')
  await expect(page.getByText('Remove course')).toBeVisible()
  await changeCourses(page, (courses) => courses.map((course) => ({ ...course, Validity: 0 })))
  // As above, a change on the server, so that the list with the expired courses is fetched.
  server.controls.enrol(7, 506)
  await page.getByRole('link', { name: 'My Courses' }).click()
  await page.getByRole('button', { name: 'Ok' }).click()
  const card = page.getByRole('listitem').filter({ hasText: 'Passenger Assistance' })
  // The course can no longer be opened, but its data are still on the phone and the button to
  // remove them has to work.
  await expect(card.getByRole('button', { name: 'Passenger Assistance' })).toBeDisabled()
  await expect(card).toContainText('On this phone')
  await card.getByRole('button', { name: 'Remove course' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await expect(card).not.toContainText('On this phone')
  await expect(page.getByRole('button', { name: 'Remove course' })).toHaveCount(0)
})

test('a list of any length can be read to its end, also by names on a tablet', async ({ page }) => {
  // Makes 130 courses out of the first one. Both ids differ, so that no two of them are taken for
  // the same course.
  await changeCourses(page, ([course]) =>
    Array.from({ length: 130 }, (_, index) => ({
      ...course,
      Id: 1000 + index,
      Moodle_Course_Id: 1000 + index,
      CourseName: `Course ${1000 + index}`,
    })),
  )
  await page.goto('/TARVO/')
  await logIn(page)
  // The list begins with 100 and adds up to 20 whenever its end comes into view, hence 120 and
  // then the last 10.
  for (const count of [100, 120, 130]) {
    await expect(courseNames(page)).toHaveCount(count)
    await courseNames(page).last().scrollIntoViewIfNeeded()
  }
  await page.setViewportSize({ width: 1024, height: 1366 })
  await page.goto('/TARVO/Courses')
  // The 21st course, 1000 + 20, has to be there without any scrolling.
  await expect(page.getByRole('button', { name: 'Course 1020' })).toBeVisible()
})

test('the list by names opens no expired course, and tells the page of another all that it knows', async ({
  page,
  server,
}) => {
  await page.goto('/TARVO/')
  await logIn(page, JOMAR)
  await expect(courseNames(page)).toHaveText(JOMARS_COURSES)
  // What is stored is there at once.
  server.controls.trouble('GetEnrolledLastEnrollmentModification', { slowMs: 600_000 })
  await page.goto('/TARVO/Courses')
  await expect(page.getByText('Winter Operations 2025')).toBeDisabled()
  await page.getByText('Passenger Assistance').click()
  // The page of the course gets these marks through its address, so the list has to pass on all of
  // them.
  await expect(page).toHaveURL(/IsTestEnabled=True&IsFeedbackEnabled=False&IsCourseDownloading=False/)
  await expect(page.getByText('This course is not on your phone yet.')).toBeVisible()
})

test('an accepted login opens the list, whatever else fails, and the rest comes at the next start', async ({
  page,
  server,
}) => {
  // As in a browser that asks the trainee, who looks elsewhere.
  await page.addInitScript(() => {
    // A promise that never settles: a login that waited for the permission would hang here.
    navigator.storage.persist = () => new Promise(() => {})
  })
  await page.goto('/TARVO/')
  // One of the calls around the login hangs and another fails. The list must open all the same,
  // and the reload asks again, when both troubles are used up.
  server.controls.trouble('Sync_TARVO_UserExtension', { slowMs: 600_000 })
  server.controls.trouble('GetRequestDomain', { fail: true })
  await logIn(page)
  await expect(courseNames(page)).toHaveCount(ELENAS_COURSES)
  await page.reload()
  await openMenu(page)
  await expect(page.getByText('Elena Vidal')).toBeVisible()
})

test('a list does not depend on the courses of the trainee before', async ({ page, server }) => {
  await page.goto('/TARVO/')
  await logIn(page, ELENA)
  await startDownload(page, 'Passenger Assistance')
  await expect(page.getByRole('button', { name: 'Remove course' })).toBeVisible()
  await logOut(page)
  // Fails during Jomar's login, while the phone still holds what Elena's download has left. His
  // list has to be complete regardless.
  server.controls.trouble('Sync_Availability', { fail: true })
  await logIn(page, JOMAR)
  await expect(courseNames(page)).toHaveText(JOMARS_COURSES)
})

test('an account without a role is told so, until it has one at a later start', async ({ page, server }) => {
  await page.goto('/TARVO/')
  await logIn(page, INGRID)
  await expect(page.getByText('You have no access')).toBeVisible()
  await page.getByRole('button', { name: 'Log in as somebody else' }).click()
  await logIn(page, INGRID)
  await expect(page.getByText('You have no access')).toBeVisible()

  server.controls.enrol(9, 506)
  server.controls.giveRoles(9, ['TARVO_User2'])
  // A reload is enough to notice the new role and course; Ingrid does not log in again.
  await page.reload()
  await expect(courseNames(page)).toHaveText(['Winter Operations 2025'])
})

test('the courses are there without a network, also after the browser was closed', async ({ page, server }) => {
  await page.goto('/TARVO/')
  await logIn(page)
  await expect(courseNames(page)).toHaveCount(ELENAS_COURSES)
  await readyForOffline(page)
  // With the server closed as well as the network off, nothing can answer, so all that shows comes
  // from the phone.
  await server.close()
  await page.context().setOffline(true)

  await page.goto('/TARVO/Courses2')
  await expect(courseNames(page)).toHaveCount(ELENAS_COURSES)
  await openMenu(page)
  await expect(page.getByText('Elena Vidal')).toBeVisible()
  await page.getByText('Logout').click()
  // A logout needs the server. When it fails the trainee stays logged in and keeps the list.
  await expect(page.locator('ion-toast')).toContainText('could not be reached')
  await expect(courseNames(page)).toHaveCount(ELENAS_COURSES)
})

test('a refresh that fails on the way leaves the old list', async ({ page, server }) => {
  await page.goto('/TARVO/')
  await logIn(page)
  await expect(courseNames(page)).toHaveCount(ELENAS_COURSES)
  server.controls.unenrol(7, 501)
  // The answer breaks off on its way. The 8 stored courses must stay until a whole answer replaces
  // them, which the second reload brings with 7.
  server.controls.trouble('Sync_TAVR_User_Course', { cutOff: true })
  await page.reload()
  await expect(page.locator('ion-toast')).toContainText('could not be reached')
  await expect(courseNames(page)).toHaveCount(ELENAS_COURSES)
  await page.reload()
  await expect(courseNames(page)).toHaveCount(ELENAS_COURSES - 1)
})

test('courses that could not come do so when the network is back', async ({ page, context, server }) => {
  server.controls.trouble('Sync_TAVR_User_Course', { fail: true })
  await page.goto('/TARVO/')
  await logIn(page)
  await expect(page.getByText('Please close the app and open it again later.')).toBeVisible()
  // Going offline and back makes the browser report a new connection, on which the app tries again
  // without a reload.
  await context.setOffline(true)
  await context.setOffline(false)
  await expect(courseNames(page)).toHaveCount(ELENAS_COURSES)
})

/** It waits for the first one. */
async function openSecondWindow(context: BrowserContext) {
  const second = await context.newPage()
  await second.goto('/TARVO/')
  await expect(second.getByRole('status')).toContainText('open in another window')
  return second
}

test('a second window waits for the first one and then goes on with its data', async ({ page, context }) => {
  await page.goto('/TARVO/')
  await logIn(page)
  await expect(courseNames(page)).toHaveCount(ELENAS_COURSES)
  const second = await openSecondWindow(context)
  // Closing the first window frees the data; the second one goes on with them, still logged in and
  // without a reload.
  await page.close()
  await expect(courseNames(second)).toHaveCount(ELENAS_COURSES)
})

test('a waiting window whose engine the phone ends goes on all the same', async ({ page, context }) => {
  await page.goto('/TARVO/')
  await readyForOffline(page)
  const second = await openSecondWindow(context)
  // Ends the worker of the window that is still waiting. It has to get a new one, or it would
  // never notice that the first window has closed.
  await second.workers()[0]?.evaluate(() => close())
  await page.close()
  await logIn(second)
  await expect(courseNames(second)).toHaveCount(ELENAS_COURSES)
})

test('a window that has lost the data to a waiting one says so, and gets them back', async ({ page, context }) => {
  await page.goto('/TARVO/')
  await logIn(page)
  await expect(courseNames(page)).toHaveCount(ELENAS_COURSES)
  const second = await openSecondWindow(context)
  // The first window stays open but loses its worker, and with it the data, to the one that waits.
  // The two now change places.
  await page.workers()[0]?.evaluate(() => close())
  await expect(courseNames(second)).toHaveCount(ELENAS_COURSES)
  await expect(page.getByRole('status')).toContainText('open in another window')
  // With the second window gone the data are free again, and the first one takes them back without
  // a reload.
  await second.close()
  await expect(courseNames(page)).toHaveCount(ELENAS_COURSES)
})
