/** Hebrew, Arabic and the other scripts that run from right to left. */
const rightToLeft = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/

/** For a name at the head of a text that runs the other way: it doesn't turn what follows it around. */
export const setApart = (name: string | number): string | number =>
  rightToLeft.test(String(name)) ? `\u2068${name}\u2069` : name
