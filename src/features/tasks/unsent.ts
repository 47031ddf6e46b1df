/** In SQL: the task is done and the server hasn't taken it yet. Never NULL, so "not" can stand before it. */
export const UNSENT = '(finished is 1 and isupload is not 1)'
