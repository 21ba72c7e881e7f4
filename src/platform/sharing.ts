/**
 * Keeps work from being done twice at a time: whoever asks for what is under way, told by its key, waits for the same
 * outcome. Work that somebody has given up by the signal is not waited for any more.
 */
export function sharing<Result>() {
  const underWay = new Map<number | string, Promise<Result>>()
  return (key: number | string, work: () => Promise<Result>, signal?: AbortSignal): Promise<Result> => {
    const result = underWay.get(key) ?? work()
    underWay.set(key, result)
    const forget = () => {
      if (underWay.get(key) === result) underWay.delete(key)
    }
    signal?.addEventListener('abort', forget, { once: true })
    return result.finally(forget)
  }
}
