// The launch page keeps the reader's state in `cache`, and hands it on when its exit() runs.
openLesson({
  seen: cache.seen,
  last: cache.last,
  seenClass: 'pie-progress__check--completed',
  onShow({ seen, last, percent }) {
    cache = { seen, last }
    setCourseProgress({ percent })
  },
  onLeave: () => exit(),
})
