// Whoever opens the slides may declare two things before this script runs:
//   savedSlides                        the state to start from: the viewed slides, "|", the last slide ("s1,s2|s2")
//   leaveSlides(slides, isComplete)    takes the state when the reader leaves
{
  const [viewed, last] = (window.savedSlides || '|').split('|')
  let slides = ''
  let isComplete = false
  openLesson({
    seen: viewed.split(','),
    last,
    seenClass: 'cs-viewed',
    onShow({ seen, last, percent }) {
      slides = `${seen}|${last}`
      isComplete = percent === 100
    },
    onLeave() {
      document.body.classList.add('left')
      window.leaveSlides?.(slides, isComplete)
    },
  })
}
