const letters = new Intl.Segmenter()

/** The first letters of an activity's name, which stand for it in addresses and on the way back. An emoji is one letter. */
export const shortTitle = (name: string, length = 10) => {
  const first = Array.from(letters.segment(name), ({ segment }) => segment).slice(0, length)
  return `${first.join('')}...`
}
