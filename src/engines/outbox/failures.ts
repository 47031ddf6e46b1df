import { isUnanswered } from '@/http/attempt'
import { Refused, RequestFailed } from '@/http/failure'

// What a request that failed tells about the rows in it.

/** The server didn't look into the request, for want of a login or for its size: nothing of it was taken. */
export const isTurnedAway = (error: unknown) =>
  error instanceof RequestFailed && Math.floor((error.reply.statusCode ?? 0) / 100) === 4

/** A gateway has a limit for all that goes out at once. */
export const isTooLarge = (error: unknown) =>
  error instanceof RequestFailed && error.reply.statusCode === 413

/** Whoever answers is there for the next packet, whatever went wrong with this one. */
export const isAnswer = (error: unknown) =>
  error instanceof RequestFailed && error.reply.statusCode !== undefined && !isUnanswered(error)

/** Something in the request was too much for it, or it is in trouble itself. */
export const isStumble = (error: unknown) =>
  error instanceof RequestFailed && error.reply.statusCode === 500

/** It looked into the request and said no. */
export const isRefusal = (error: unknown): error is RequestFailed =>
  error instanceof Refused || (error instanceof RequestFailed && error.reply.statusCode === 200)
