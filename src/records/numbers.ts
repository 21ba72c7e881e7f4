/** The next whole number; of a negative fraction the one after its whole part. */
export function NumberCeiling(DecimalNumber: number): number {
  const whole = Math.trunc(DecimalNumber)
  return DecimalNumber === whole ? whole : whole + 1
}

/** A random whole number from 0 to the bound, both included. */
export const RandomNumberRange = (Range: number): number => Math.floor(Math.random() * (Range + 1))
