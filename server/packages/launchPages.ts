import type { Chapter, Section } from '../content/course'

export interface Kind {
  /** Of the launch page, inside the package. */
  folder: string
  page: string
  /** From the launch page's folder. */
  player: string
  leave: string
  /** Counters of seen and unseen sections look for this class. */
  entryClass: string
  script: string
}

/** Those who open the page put their own lines behind some of these: they stay as they are, letter by letter. */
const STATE = `<script>
var reporting = 'completed-incomplete';

function getLMSData() {
  return { seen: [], last: '' };
}

function compress(data) {
  return JSON.stringify(data);
}

function decompress(text) {
  return JSON.parse(text);
}

function setCourseProgress(courseProgress) {
  document.body.dataset.progress = courseProgress.percent;
}

function exit() {
  document.body.className += ' left';
}

var cache = getLMSData();
</script>
`

export const kinds = {
  pages: {
    folder: 'scormcontent/',
    page: 'index.html',
    player: 'lib/main.bundle.js',
    leave: 'Exit lesson',
    entryClass: 'pie-progress__pie',
    script: STATE,
  },
  slides: {
    folder: '',
    page: 'story_html5.html',
    player: 'html5/lib/scripts/app.min.js',
    leave: 'Save progress',
    entryClass: 'cs-listitem list-item',
    script: '',
  },
} satisfies Record<string, Kind>

/**
 * The page with all of the chapter's text; its player shows one section at a time. What drawings show is told by their
 * names.
 */
export function launchPage(chapter: Chapter, cover: string, drawings: ReadonlyMap<string, string>): string {
  const kindName = chapter.kind ?? 'pages'
  const kind = kinds[kindName]
  const entry = ({ title }: Section) => `<li class="${kind.entryClass}"><button type="button">${title}</button></li>`
  const section = ({ title, text, points = [], picture }: Section, index: number) => `<section id="s${index + 1}">
${index ? '' : cover}
<h2>${title}</h2>
${text.map((paragraph) => `<p>${paragraph}</p>`).join('\n')}
${points.length ? `<ul>\n${points.map((point) => `<li>${point}</li>`).join('\n')}\n</ul>` : ''}
${picture ? `<img src="assets/${picture}.svg" alt="${drawings.get(picture)}">` : ''}
${index || !chapter.sound ? '' : sound(chapter.sound.caption)}
</section>`
  return `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1, viewport-fit=cover">
<title>${chapter.name}</title>
<link rel="stylesheet" href="assets/look.css">
</head>
<body class="${kindName}">
<header><button type="button" id="leave">${kind.leave}</button>
<progress id="seen" aria-label="Seen"></progress></header>
<main>
<h1>${chapter.name}</h1>
<details id="contents"><summary>Contents</summary><nav><ol>
${chapter.sections.map(entry).join('\n')}
</ol></nav></details>
${chapter.sections.map(section).join('\n')}
</main>
<footer><button type="button" id="back">Back</button>
<span id="place"></span>
<button type="button" id="next">Next</button></footer>
${kind.script}<script src="${kind.player}"></script>
</body>
</html>
`.replace(/\n+/g, '\n')
}

const sound = (caption: string) =>
  `<figure><audio controls preload="none" src="assets/sound.wav"></audio><figcaption>${caption}</figcaption></figure>`
