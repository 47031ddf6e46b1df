/** An unsigned decimal such as "3.50", or a negative one that isn't zero. */
export const isNumber = (text: string): boolean =>
  /^\d+(\.\d+)?$/.test(text) || /^-(?=.*[1-9])\d+(\.\d+)?$/.test(text)

/** The number of a mobile phone. */
export const isMobile = (text: string): boolean => /^1[3-9]\d{9}$/.test(text)

/** That of a landline, with or without its area code and an extension. */
export const isLandline = (text: string): boolean =>
  /^(0\d{2,3}[- ]?)?[2-9]\d{6,7}(-\d{1,6})?$/.test(text)

/** What the user is told of a number that can't be one. */
export const NOT_A_MOBILE = '手机号格式不正确'

/** Holds a blank or a sign that names and numbers must not have. Other programs use it; nothing here does. */
export const isSpecial = (text: string): boolean =>
  /[ @()~!#$%^&*\-_+=[\]{}|\\;:'",./<>?]/.test(text)

/**
 * Takes whole numbers without a sign. The point stays, else the digits that follow it would make 12.7 a 127; so does
 * one that stands first, since the digits before it may still come.
 */
export const wholePart = (typed: string) => /^\d*\.?/.exec(typed.replace(/[^\d.]/g, ''))![0]
