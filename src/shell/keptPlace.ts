import { onBeforeUnmount, type Ref, watch } from 'vue'
import { useRoute } from 'vue-router'

interface Content {
  readonly $el: { getScrollElement(): Promise<HTMLElement> }
}

/** How far each list was scrolled when it was left, by its address. */
const places = new Map<string, number>()

/** Shows a list again where the trainee left it, as soon as its rows are there. */
export function useKeptPlace(content: Readonly<Ref<Content | null>>, isListThere: () => boolean) {
  const { fullPath } = useRoute()
  let scroller: HTMLElement | undefined
  watch(
    isListThere,
    async (isThere) => {
      if (!isThere || !content.value) return
      scroller = await content.value.$el.getScrollElement()
      scroller.scrollTop = places.get(fullPath) ?? 0
    },
    { flush: 'post' },
  )
  onBeforeUnmount(() => {
    if (scroller) places.set(fullPath, scroller.scrollTop)
  })
}
