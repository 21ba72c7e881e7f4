import { shallowRef } from 'vue'
import { engine, type ListedCourse } from '@/engine'
import { isOnline } from '@/platform/network'
import { useIsHere } from '@/shell/here'
import { goTo } from '@/shell/navigation'
import { showNotice } from '@/shell/notices'

/** Whether the server lets the course come now. */
const canDownload = async (MoodleCourseId: number, IsSingleActivity: boolean) =>
  IsSingleActivity || engine.GetDownloadSpeed(MoodleCourseId)

const refuseDownload = () =>
  showNotice(
    'Download not possible',
    'This course cannot be downloaded now. Please try again later or with a better network.',
  )

/** Starts the download of a course, unless the server refuses or the trainee has thought better of it meanwhile. */
export async function DownloadButtonDownloadHandler(
  MoodleCourseId: number,
  IsSingleActivity: boolean,
  isWanted: () => boolean,
) {
  const isAllowed = await canDownload(MoodleCourseId, IsSingleActivity)
  if (!isWanted()) return
  if (isAllowed) await engine.StartCourseDownload(MoodleCourseId)
  else refuseDownload()
}

/** Opens a course's page, which says what the phone has of it and offers the rest. */
export async function openCourse({
  CourseName,
  Moodle_Course_Id,
  IsDownloading,
}: Pick<ListedCourse, 'CourseName' | 'Moodle_Course_Id' | 'IsDownloading'>) {
  // Asked at once, so that the tap waits for one answer of an engine that may be at work.
  const [IsTestEnabled, IsFeedbackEnabled] = await Promise.all([
    engine.CheckIfLearnIsEnabled(Moodle_Course_Id),
    engine.CheckIfTestDone(Moodle_Course_Id),
  ])
  await goTo('CourseDetail', {
    CourseTitle: CourseName,
    Moodle_CourseId: Moodle_Course_Id,
    IsTestEnabled,
    IsFeedbackEnabled,
    IsCourseDownloading: IsDownloading,
  })
}

/** The way from a course's card to its page. A course that is not on the phone may be downloaded only by consent. */
export function useCourseOpening() {
  const isHere = useIsHere()
  /** The course that is looked into after a tap; 0 is none. */
  const opening = shallowRef(0)
  /** The course whose size the trainee is asked about. */
  const asked = shallowRef<ListedCourse>()

  /** The trainee has agreed to a download, and its course's page is on its way. */
  let isLeaving = false

  /**
   * A second tap on "Yes" would meet the card underneath, so no card takes one until the page is there. A download that
   * cannot start leaves the trainee at the list, to read why and to tap again.
   */
  async function startDownload(course: ListedCourse) {
    isLeaving = true
    opening.value = course.Moodle_Course_Id
    try {
      await engine.StartCourseDownload(course.Moodle_Course_Id)
      if (isHere()) await openCourse(course)
    } finally {
      isLeaving = false
      opening.value = 0
    }
  }

  /** Opens the course, unless its download is not allowed now or the trainee has to agree to it first. */
  async function knock(course: ListedCourse, isWanted: () => boolean) {
    if (!isOnline() || course.IsDownloaded || course.IsDownloading) return openCourse(course)
    // Its page offers the rest, and to remove what is there. A part may be on its way alone.
    const id = course.Moodle_Course_Id
    if ((await engine.CoursesPartlyThere()).includes(id) || (await engine.isUnderWay(id))) {
      return isWanted() && openCourse(course)
    }
    const isAllowed = await canDownload(id, course.Type === 'singleactivity').catch((error) => {
      if (isWanted()) throw error
    })
    const { DontWarnUponDownload } = await engine.systemInfo()
    if (!isWanted()) return
    if (!isAllowed) refuseDownload()
    else if (DontWarnUponDownload) await startDownload(course)
    else asked.value = course
  }

  /** The last tap counts, also while the server is still being asked about another course. */
  async function MoveToCourseDetail(course: ListedCourse) {
    const id = course.Moodle_Course_Id
    if (isLeaving || opening.value === id) return
    opening.value = id
    const isWanted = () => isHere() && opening.value === id
    await knock(course, isWanted).finally(() => {
      if (isWanted()) opening.value = 0
    })
  }

  async function PopUpButtonClicked(Response: boolean) {
    const course = asked.value
    asked.value = undefined
    if (Response && course) await startDownload(course)
  }

  return { opening, asked, MoveToCourseDetail, PopUpButtonClicked }
}
