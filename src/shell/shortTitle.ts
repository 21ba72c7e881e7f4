/** The first letters of an activity's name, which stand for it in addresses and on the way back. */
export const shortTitle = (name: string, length = 10) => `${name.slice(0, length)}...`
