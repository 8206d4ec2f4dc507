/*
 * Runs one load of `orderStatus` against a bridge that answers only when told to, so its state can
 * be checked before and after the response.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { ApiResult, AppInfo } from '../../shared/records'
import { errorResponse } from '../../shared/testing'
import { resetStores } from '../base/resets'
import { store } from '../base/store'
import { orderStatus } from './order_status'

afterEach(() => {
  vi.unstubAllGlobals()
  resetStores()
})

test('the upload permission counts as loading while the menus are loading', async () => {
  let respond: (response: ApiResult) => void = () => undefined
  const api = () => new Promise((resolve) => (respond = resolve))
  vi.stubGlobal('mv', { api })
  // With a `problem` other than null, the load would end with `NOT_ALLOWED` without asking for the
  // menus.
  store.info = { orderUpload: { keys: [], problem: null } } as unknown as AppInfo

  const loading = orderStatus.load()
  // A timer fires after the pending promise callbacks, so the load has got as far as it can
  // without a response.
  await new Promise((resolve) => setTimeout(resolve))
  expect(orderStatus.state.kind).toBe('loading')
  respond(errorResponse(503))
  await loading
  expect(orderStatus.state.kind).toBe('failed')
})
