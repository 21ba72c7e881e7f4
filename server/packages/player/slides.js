// Whoever opens the slides may declare three things before this script runs:
//   savedSlides                        the state to start from: the viewed slides, "|", the last slide ("s1,s2|s2")
//   keepSlides(slides, isComplete)     takes the state at each step
//   leaveSlides(slides, isComplete)    takes it when the reader leaves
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
      window.keepSlides?.(slides, isComplete)
    },
    onLeave() {
      document.body.classList.add('left')
      window.leaveSlides?.(slides, isComplete)
    },
  })
}
