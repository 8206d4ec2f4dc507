import { afterEach, expect, test, vi } from 'vitest'
import type { AppInfo } from '../../../shared/records'
import { resetStores } from '../../base/resets'
import { store } from '../../base/store'
import { toasts } from '../../base/toasts'
import { openInBrowser, siteEntryUrl, siteUrl } from './sites'

test('a site is found by the first part of its host name', () => {
  const linkHosts = ['oa.example', 'fenxi2.example', 'fenxi.example', 'tu.example']
  store.info = { linkHosts } as unknown as AppInfo
  expect(siteUrl('fenxi')).toBe('https://fenxi.example')
  expect(siteUrl('id')).toBeNull()
  expect(siteEntryUrl('fenxi')).toBe('https://fenxi.example/sso/start')
  expect(siteEntryUrl('tu')).toBe('https://tu.example')
})

afterEach(() => {
  vi.unstubAllGlobals()
  resetStores()
  store.info = null
})

test.each([
  [null, undefined, '日报的地址没登记，请联系管理员', 'unknown'],
  [
    'https://opened.example',
    () => Promise.resolve({ kind: 'browser' }),
    '已在浏览器打开日报',
    'ok',
  ],
  [
    'https://blocked.example',
    () => Promise.resolve({ kind: 'blocked' }),
    '日报暂时打不开，请联系管理员',
    'blocked',
  ],
  [
    'https://failing.example',
    () => Promise.reject(new Error('x')),
    '日报暂时打不开，请联系管理员',
    'failed',
  ],
])(
  'opening the URL %s reports in a toast whether the site was opened',
  async (url, openLink, text, result) => {
    vi.stubGlobal('mv', { openLink })
    expect(await openInBrowser(url, '日报', 'ribao')).toBe(result)
    expect(toasts.value.at(-1)?.text).toBe(text)
  },
)
