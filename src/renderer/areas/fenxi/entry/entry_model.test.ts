/*
 * Drives the entry model with a map in place of localStorage and a link opener that just notes
 * addresses. openEntry builds a model for one person and returns it with the addresses asked for
 * and a single list of toasts and opened notices, so their order is checked too. The cases cover
 * address and scope by role, a company without a site code, and the stored openings.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { LinkAction, Me } from '../../../../shared/records'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import { createAnalysisEntry } from './entry_model'

/**
 * Shared by the stub and the tests, which put raw text here to imitate records left by an earlier
 * session.
 */
const stored = new Map<string, string>()
beforeEach(() => {
  stored.clear()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => void stored.set(key, text),
  })
})

function openEntry(me: Me | null, { company = 'group', kind = 'browser' } = {}) {
  const { deps, recorded } = createTestDeps(me)
  const opened: string[] = []
  const model = createAnalysisEntry({
    ...deps,
    view: { company, caliber: 'orders_paid' },
    siteRoot: () => 'https://fenxi.example',
    openLink(url) {
      // Without the root, the expected values are plain paths, while the model still works on a
      // full address.
      opened.push(url.replace('https://fenxi.example', ''))
      return Promise.resolve({ kind, url } as LinkAction)
    },
    noteOpened: () => void recorded.push('opened'),
  })
  return { model, opened, recorded }
}

const VIEWING = { viewing_as: true, view_role: 'branch_boss', view_company_id: 'SH02' }
/**
 * The page is encoded together with its query, so its & can't split caliber off as a parameter of
 * /sso/start.
 */
const VIEWED_PAGE = encodeURIComponent('/v5/desk?company=yuanfan&caliber=paid')

test.each<[string, Me, string, string, string]>([
  [
    'a boss opens the overview of their own company',
    personOf('boss'),
    'group',
    '素岩（本公司）',
    '/v5/desk?company=suyan&caliber=paid',
  ],
  [
    'head office opens the overview of the whole group',
    personOf('hq'),
    'group',
    '全集团',
    '/v5/desk?caliber=paid',
  ],
  [
    'head office opens the overview of the company selected in the top bar',
    personOf('hq'),
    'chengxi',
    '橙溪（本公司）',
    '/v5/desk?company=chengxi&caliber=paid',
  ],
  [
    "an administrator who views the client as a boss opens the overview of the boss's company",
    personOf('platform_admin', VIEWING),
    'group',
    '远帆（本公司）',
    `/sso/start?next=${VIEWED_PAGE}&view_role=branch_boss&view_company=SH02`,
  ],
])('%s', async (_, me, company, scope, url) => {
  const { model, opened, recorded } = openEntry(me, { company })
  await model.open()
  expect([model.scope, ...opened]).toEqual([scope, url])
  expect(recorded).toEqual(['info: 已交给浏览器打开经营总览；页面加载结果请在浏览器查看', 'opened'])
})

test('for a company without a code on the analysis site, nothing is opened or recorded', async () => {
  const { model, opened, recorded } = openEntry(personOf('platform_admin', { company_id: 'HQ' }))
  await model.open()
  expect([opened, model.recent]).toEqual([[], []])
  expect(recorded).toEqual(['error: 本公司编号没有分析系统对应关系，未传入公司范围'])
})

test('the last six openings are stored for each person, and malformed records are ignored', async () => {
  const me = personOf('boss')
  const record = { key: '1', at: '2026-03-01 08:00', from: '菜单', to: '经营总览' }
  // Just the first record survives: its 成功 is read as 已交给浏览器, while the tone info and the numeric
  // at get the other two refused.
  stored.set(
    'oa_fenxi_open:P1',
    JSON.stringify([
      { ...record, result: '成功', tone: 'success' },
      { ...record, result: '成功', tone: 'info' },
      { ...record, at: 5, result: '成功', tone: 'success' },
    ]),
  )
  const { model } = openEntry(me, { kind: 'blocked' })
  expect(model.recent.map(({ result }) => result)).toEqual(['已交给浏览器'])
  // One loaded record and six new ones make seven, so the limit of six pushes the loaded one out.
  for (let time = 0; time < 6; time += 1) await model.open('记录里的再打开')
  expect(openEntry(me).model.recent).toEqual(model.recent)
  expect(model.recent.map(({ at, result }) => `${at} ${result}`)).toEqual(
    Array(6).fill('2026-03-02 10:00 打开失败'),
  )

  // Text that isn't valid JSON must read as an empty list, not stop the model from being created.
  stored.set('oa_fenxi_open:P1', '{')
  expect(openEntry(me).model.recent).toEqual([])
})
