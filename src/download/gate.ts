import { messageOf, passOnPlatformFailure } from '@/platform/errors'
import { log } from '@/platform/log'
import { server } from '@/service/server'

export const GetSpeedNeeded = (MoodleCourseId: number) =>
  server.CheckifAbletoDownload({ MoodleCourseId: String(MoodleCourseId) })

/** Whether the course may be downloaded now: the server decides, and a sample must come through. */
export async function GetDownloadSpeed(MoodleCourseId: number): Promise<boolean> {
  try {
    const { SpeedNeeded, CanDownload } = await GetSpeedNeeded(MoodleCourseId)
    await server.GetSampleImage({ MinimumSpeed: SpeedNeeded })
    return CanDownload
  } catch (error) {
    log.trace('GetDownloadSpeed.GetDownloadSpeed', messageOf(error))
    passOnPlatformFailure(error)
    log.error('GetDownloadSpeed.GetDownloadSpeed', error)
    return false
  }
}
