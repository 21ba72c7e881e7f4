/** Whether the phone asks for less motion. */
export const isMotionReduced = () => matchMedia('(prefers-reduced-motion: reduce)').matches
