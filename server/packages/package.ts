import { strToU8, zipSync } from 'fflate'
import type { PublishedCourse } from '../content/publish'

const PLAYER = strToU8('document.documentElement.lang = "en"\n')

/** A chapter as phones unpack and open it. */
export function packageOf({ course, chapters }: PublishedCourse, scormId: number) {
  const chapter = chapters.find(({ Moodle_ScormId }) => Moodle_ScormId === scormId)
  const page = `<!doctype html>
<html>
<head><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>${chapter?.Name}</title></head>
<body><h1>${chapter?.Name}</h1>${chapter?.Intro}<script src="lib/main.bundle.js"></script></body>
</html>
`
  return {
    Binary: zipSync({ 'scormcontent/index.html': strToU8(page), 'scormcontent/lib/main.bundle.js': PLAYER }),
    DirectoryName: `${course.Moodle_Course_Id}-${scormId}`,
    FileName: 'package.zip',
    Launch: 'scormcontent/index.html',
    createminJs: PLAYER,
  }
}
