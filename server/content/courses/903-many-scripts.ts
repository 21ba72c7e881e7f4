import type { Course } from '../course'

/** "Open door A before door B": in the direction of Latin text, it reads as if B came first. */
export const ARABIC = 'افتح الباب A قبل الباب B'
/** The same. */
export const HEBREW = 'פתחו את דלת A לפני דלת B'

/** As long as a name can be. */
export const LONG = 'Passengers with reduced mobility, '.repeat(6)

/** Wider than any phone. */
const plan = `<svg xmlns="http://www.w3.org/2000/svg" width="1200" height="200"><rect width="1200" height="200" fill="#cde"/>
<path d="M0 100h1200" stroke="#12355b" stroke-width="8" stroke-dasharray="40"/></svg>`
const PLAN = `<img alt="" src="data:image/svg+xml;base64,${btoa(plan)}">`

/** Leads to the end of its text. Without its colours there is nothing to tap. */
const WAY_ON = `<svg width="80" height="20"><linearGradient id="sky"><stop stop-color="#12355b"/></linearGradient>
<a href="#end" aria-labelledby="end"><rect width="80" height="20" fill="url(#sky)"/></a></svg>`

/** Names and texts as people write them all over the world, for tests. Nobody is enrolled until they begin. */
export const manyScripts: Course = {
  id: 903,
  name: ARABIC,
  instructor: 'Nobody',
  validFor: [12, 'months'],
  chapters: [
    {
      name: 'Approach 🛬 and landing',
      intro: `<p>${HEBREW}</p>${WAY_ON}${'<p>Read each page, and then all of them once more.</p>'.repeat(10)}
<p id="end">Then begin</p>`,
      sections: [{ title: 'Nothing', text: [] }],
    },
    { name: '', intro: ARABIC, sections: [{ title: 'Nothing', text: [] }] },
    { name: LONG, intro: '', sections: [{ title: 'Nothing', text: [] }] },
  ],
  practices: [
    {
      name: 'Quiz on 👩🏽‍✈️👨🏽‍✈️👩🏽‍✈️👨🏽‍✈️ and all their work',
      passingScore: 10,
      questions: [
        { ask: ARABIC, right: HEBREW, wrong: [ARABIC], because: `${ARABIC}</p><p>${PLAN}` },
        { ask: 'Is this the end?', right: 'Yes', wrong: ['No'] },
      ],
    },
  ],
}
