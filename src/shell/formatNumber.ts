const SUFFIXES = ['', 'k', 'M', 'G', 'T', 'P', 'E']

/** A whole number in short, with a suffix for each power of 1000: 2345678 with 2 decimals is "2.35M". */
export function FormatNumber(LongInteger: number, NoOfdecimal: number): string {
  const tier = Math.floor((String(Math.abs(LongInteger)).length - 1) / 3)
  if (tier === 0) return String(LongInteger)
  return (LongInteger / 1000 ** tier).toFixed(NoOfdecimal).replace(/\.0$/, '') + SUFFIXES[tier]
}

export const sizeText = (bytes: number) => `${FormatNumber(bytes, 2)}b`
