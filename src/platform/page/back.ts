import { shallowReactive, watch } from 'vue'

type Close = () => unknown

/** What lies over the screen, the topmost last. */
const layers = shallowReactive<Close[]>([])

export const isCovered = () => layers.length > 0

/** While it is open, the phone's Back closes it instead of leaving the screen. A second Back is an ordinary one. */
export function useLayer(isOpen: () => boolean, close: Close) {
  watch(
    isOpen,
    (open, _before, onCleanup) => {
      if (!open) return
      const layer = () => close()
      layers.push(layer)
      onCleanup(() => {
        const at = layers.indexOf(layer)
        if (at >= 0) layers.splice(at, 1)
      })
    },
    { immediate: true },
  )
}

/** False when nothing lies over the screen. */
export function closeTopLayer(): boolean {
  const close = layers.pop()
  close?.()
  return close !== undefined
}
