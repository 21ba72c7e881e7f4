/**
 * What the trainee has just asked for with a tap, for the next screen to do. `delete` takes a wish and tells whether there
 * was one, so each is done once. An address that is opened again, by Back, a reload or a link, finds none.
 */
export const wishes = {
  /** Courses whose download the server allows and the trainee wants. */
  download: new Set<number>(),
  /** Attempts that are to be handed in. */
  result: new Set<number>(),
}
