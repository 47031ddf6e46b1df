import { expect, it } from 'vitest'
import { fateOf, mayHaveArrived } from './attempt'
import { Refused, RequestFailed } from './failure'

it.each([
  ['refused', new Refused({ data: { code: 500 } }), false],
  ['refused', new RequestFailed({ statusCode: 200 }), false],
  ['refused', new RequestFailed({ statusCode: 422, data: { msg: '户号不存在' } }), false],
  ['sent back', new RequestFailed({ statusCode: 400, data: '<html>' }), false],
  ['turned away', new RequestFailed({ statusCode: 400, data: { errorCode: 401 } }), false],
  ['turned away', new RequestFailed({ statusCode: 401 }), false],
  ['turned away', new RequestFailed({ data: { msg: 'never sent' } }), false],
  ['too large', new RequestFailed({ statusCode: 413 }), false],
  ['stumbled', new RequestFailed({ statusCode: 500 }), true],
  ['swallowed', new RequestFailed({ statusCode: 504 }), true],
  ['lost', new RequestFailed({ errMsg: 'request:fail' }), true],
  ['lost', new Error('the form itself complains'), false],
])('%s: %j', (fate, error, may) => {
  expect(fateOf(error)).toBe(fate)
  expect(mayHaveArrived(error)).toBe(may)
})
