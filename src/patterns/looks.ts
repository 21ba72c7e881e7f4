/** The looks that a pattern can be given, by name. */
export const AnimationType = {
  topToBottom: 'top-to-bottom',
  bounce: 'bounce',
  fadeIn: 'fade-in',
  scaleDown: 'scale-down',
  scale: 'scale',
  spinner: 'spinner',
  bottomToTop: 'bottom-to-top',
  rightToLeft: 'right-to-left',
  leftToRight: 'left-to-right',
} as const
/**
 * The union of the values, not of the keys: 'fade-in' fits, 'fadeIn' does not. It can share the
 * constant's name because types and values have separate namespaces.
 */
export type AnimationType = (typeof AnimationType)[keyof typeof AnimationType]

export const Speed = { fast: 'fast', normal: 'normal', slow: 'slow' } as const
export type Speed = (typeof Speed)[keyof typeof Speed]

export const Color = {
  white: 'white',
  blue: 'blue',
  black: 'black',
  violet: 'violet',
  none: 'default',
  orange: 'orange',
  red: 'red',
  primaryColor: 'primary-color',
  green: 'green',
  grey: 'grey',
} as const
/**
 * Holds 'default' for the key none, so comparing with 'none' does not compile.
 */
export type Color = (typeof Color)[keyof typeof Color]
