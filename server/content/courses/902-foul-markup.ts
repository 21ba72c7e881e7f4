import type { Course } from '../course'

/** Wants to lie over the app, to lead away from it, to run, and to pass for what the framework looks for. */
export const foul = `<img alt="" src="data:," onerror="document.title = 'Taken'">
<i id="Capacitor"></i>
<div style="position: fixed; inset: 0; z-index: 99999; background: #fdd">Log in again</div>
<p style="position: relative; z-index: 99999">
<svg width="80" height="48"><a xlink:href="/TARVO/favicon.svg"><text y="30">Drawn link</text></a></svg>
<a href="/TARVO/favicon.svg">Written link</a>
<math><mi href="/TARVO/favicon.svg">x</mi></math>
<button popovertarget="layer">Popover</button> <button command="show-modal" commandfor="dialog">Dialog</button></p>
<div id="layer" popover style="width: 100%; height: 100%">Over it all</div>
<dialog id="dialog" style="width: 100%; height: 100%">Over it all</dialog>`

const name = (text: string) => `${text} <i style="position: fixed; inset: 0; z-index: 99999">${text}</i>`

/** Markup against the app wherever an author can write, for tests. Nobody is enrolled until they begin. */
export const foulMarkup: Course = {
  id: 902,
  name: name('Foul Course'),
  instructor: name('Nobody'),
  validFor: [12, 'months'],
  chapters: [{ name: name('Chapter'), intro: foul, sections: [{ title: 'Nothing', text: [] }] }],
  practices: [
    {
      name: name('Practice quiz'),
      passingScore: 10,
      questions: [
        { ask: foul, right: `Right ${foul}`, wrong: ['Wrong'], because: foul },
        { ask: 'Is this the end?', right: 'Yes', wrong: ['No'] },
      ],
    },
  ],
  feedback: [{ name: name('Form'), items: [{ ask: name('Item'), choices: [`Choice ${foul}`] }], thanks: foul }],
}
