import { addDays } from '../../../../src/core/tools/days'
import { filled, kept, str } from '../../../../src/core/tools/readers'
import { BUILT_IN } from '../../../../src/host/config/deployment'
import type { Call, Viewer } from '../../calls'
import { companyOf } from '../../data/companies'
import { Refusal } from '../../router'
import type { Routes } from '../../router'
import { scopeOf } from '../../scope'
import { dayOf, stamp } from '../../time'

const MAY_UPLOAD = ['hq', 'branch_boss', 'operator']
const MAX_MB = 20
const KEY_ID = BUILT_IN.development.order_upload.keys[0]?.key_id ?? ''

interface Upload {
  readonly company: string
  readonly sha256: string
  readonly at: number
  readonly row: Readonly<Record<string, string>>
}

/** Order files that people send in where the daily run has gaps. */
export function createOrderRoutes(now: () => number): Routes<Call> {
  const uploads: Upload[] = []
  const mayUpload = ({ role }: Viewer) => MAY_UPLOAD.includes(role ?? '')

  const clock = (at: number) => stamp(at).slice(0, 19).replace('T', ' ')

  function tasksOf(call: Call) {
    const today = dayOf(now())
    return scopeOf(call)
      .companies.flatMap(({ shops }) => shops.slice(0, 1))
      .map((shop) => ({
        shop_name: shop.code,
        start_date: addDays(today, -3),
        end_date: addDays(today, -1),
        kind: 'supplement',
        part: '',
        note: '采集断了三天',
        overdue: false,
        deadline: addDays(today, 1),
        upload: uploads.some(({ row }) => row.shop_code === shop.code) ? 'pending' : 'none',
      }))
  }

  return {
    'GET /api/orderupload/status': ({ viewer }) => ({
      allowed: mayUpload(viewer),
      reason: mayUpload(viewer) ? null : '还没有开通订单上传，请联系本公司负责人',
    }),

    'GET /api/orderupload/overview': (call) => {
      const { companies } = scopeOf(call)
      const shops = companies.flatMap((company) => company.shops)
      const own = uploads.filter(({ company }) => companies.some(({ id }) => id === company))
      return {
        max_mb: MAX_MB,
        key_id: KEY_ID,
        branch: companyOf(call.viewer.company)?.name ?? '',
        sellers: Object.fromEntries(shops.map(({ name, code }) => [name, code])),
        shop_short: Object.fromEntries(shops.map(({ name, code }) => [code, name])),
        shops: shops.map(({ code }) => code),
        tasks: tasksOf(call),
        tasks_pushed_at: `${dayOf(now())} 06:20:00`,
        pending: {
          count: own.length,
          last_at: own[0] ? clock(own[0].at) : '',
          last_user: own[0]?.row.username ?? '',
        },
        history: own.map(({ row }) => row),
      }
    },

    'POST /api/orderupload/check': ({ body }) => {
      const asked = kept(body.sha256s, str)
      const known = uploads.filter(({ sha256 }) => asked.includes(sha256))
      return { exists: Object.fromEntries(known.map(({ sha256, at }) => [sha256, clock(at)])) }
    },

    'POST /api/orderupload/upload': ({ viewer, session, body }) => {
      if (!mayUpload(viewer)) throw new Refusal(403, '没有权限上传订单')
      const [name, sha256] = [filled(body.name), filled(body.sha256)]
      if (!name || !sha256) throw new Refusal(422, '上传内容不完整')
      if (uploads.some((each) => each.sha256 === sha256))
        throw new Refusal(409, '这份文件已传过，不用再传')
      const shop = str(body.hint_shop) ?? ''
      const days = [str(body.hint_start), str(body.hint_end)].filter(Boolean)
      uploads.unshift({
        company: viewer.company,
        sha256,
        at: now(),
        row: {
          batch_no: `B${String(1000 + uploads.length)}`,
          username: session.person.name,
          file_name: name,
          uploaded_at: clock(now()),
          status: 'uploaded',
          message: '',
          shop_name: shop,
          shop_code: shop,
          date_range: days.join(' ~ '),
        },
      })
      return { ok: true, duplicate: false }
    },
  }
}
