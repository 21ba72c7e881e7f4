/**
 * Keeps work from being done twice at a time: whoever asks for what is under way, told by its key, waits for the same
 * outcome.
 */
export function sharing<Result>() {
  const underWay = new Map<number, Promise<Result>>()
  return (key: number, work: () => Promise<Result>): Promise<Result> => {
    const result = underWay.get(key) ?? work().finally(() => underWay.delete(key))
    underWay.set(key, result)
    return result
  }
}
