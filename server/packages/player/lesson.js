/**
 * Shows a chapter section by section, from where its reader left it. What `onShow` is given at each step is what the
 * next reading starts from.
 */
// biome-ignore lint/correctness/noUnusedVariables: each kind of player begins with this file
function openLesson({ seen, last, seenClass, onShow, onLeave }) {
  const element = (id) => document.getElementById(id)
  const sections = [...document.querySelectorAll('main section')]
  const entries = [...document.querySelectorAll('nav li')]
  const known = new Set(sections.map(({ id }) => id).filter((id) => seen.includes(id)))
  let at = 0

  function show(index) {
    at = index
    known.add(sections[at].id)
    for (const [index, section] of sections.entries()) {
      section.hidden = index !== at
      entries[index].classList.toggle(seenClass, known.has(section.id))
      entries[index].ariaCurrent = index === at ? 'step' : null
    }
    element('contents').open = false
    element('place').textContent = `${at + 1} of ${sections.length}`
    element('seen').value = known.size / sections.length
    element('back').disabled = at === 0
    element('next').textContent = at < sections.length - 1 ? 'Next' : 'Finish'
    scrollTo(0, 0)
    onShow({ seen: [...known], last: sections[at].id, percent: Math.floor((100 * known.size) / sections.length) })
  }

  element('back').onclick = () => show(at - 1)
  element('next').onclick = () => (at < sections.length - 1 ? show(at + 1) : onLeave())
  element('leave').onclick = () => onLeave()
  for (const [index, entry] of entries.entries()) entry.querySelector('button').onclick = () => show(index)
  show(
    Math.max(
      0,
      sections.findIndex(({ id }) => id === last),
    ),
  )
}
