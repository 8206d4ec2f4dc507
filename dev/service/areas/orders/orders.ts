/*
 * Accepts encrypted order files, and reports on earlier uploads and on the days that still need
 * one. An upload passes through `check`, `open`, the search for a twin and `inspectFile`, and then
 * joins the shared list `uploads`. Its status isn't stored: `resultOf` derives it from the time
 * and the fault found on arrival. The list has to stay newest first, as the history and the latest
 * pending upload are read from its start.
 */
import { addDays } from '../../../../src/core/tools/days'
import { validEntries, str } from '../../../../src/core/tools/readers'
import { BUILT_IN } from '../../../../src/host/config/deployment'
import { findOrders } from '../../../../src/renderer/areas/report/orders/workbook/orders'
import type { Call, Viewer } from '../../calls'
import { companyOf, COMPANIES } from '../../data/companies'
import { workersOf } from '../../data/staff'
import { Refusal } from '../../router'
import type { Routes } from '../../router'
import { scopeOf } from '../../scope'
import { dayOf, momentOf, stamp } from '../../time'
import { formerUploads, segmentsOfDay } from './segments'
import type { Upload } from './segments'
import { sha256Of, unseal } from './unseal'

/**
 * Applies to the decrypted file, not to the sealed upload.
 */
const MAX_MB = 20
const HISTORY_MOST = 100
const KEY_ID = BUILT_IN.development.order_upload.keys[0]?.key_id ?? ''

/**
 * Cuts the stamp after the seconds and puts a space between date and time.
 */
const clock = (at: number) => stamp(at).slice(0, 19).replace('T', ' ')
const spanOf = ({ start, end }: Upload) => (start === end ? start : `${start} ~ ${end}`)

export interface OrderRoutesDeps {
  readonly now: () => number
  /** Milliseconds that the data centre takes to process a file. */
  readonly wait: number
  readonly mayUpload: (viewer: Viewer) => boolean
}

/** Order files that people upload where the service's data have gaps. */
export function createOrderRoutes({ now, wait, mayUpload }: OrderRoutesDeps): Routes<Call> {
  // Fixed when the routes are created, and used for the sample uploads only. Requests work out the
  // day anew.
  const today = dayOf(now())
  const uploads: Upload[] = COMPANIES.flatMap((company) =>
    formerUploads(
      company,
      workersOf(company.id).map(({ name }) => name),
      { today, at: (days, minutes) => momentOf(addDays(today, -days), '17:20') + minutes * 60_000 },
    ),
  ).sort((one, other) => other.at - one.at)

  const resultOf = ({ at, fault }: Upload) => {
    // A file with a fault also counts as `uploaded` until `wait` has passed. Until then `twinOf`
    // finds it, so the same file can be sent again only after its rejection shows.
    if (now() - at < wait) return 'uploaded'
    return fault === null ? 'imported' : 'rejected'
  }
  /** Finds an earlier upload of the same file that wasn't rejected. */
  const twinOf = (sha256: string | null) =>
    uploads.find((each) => each.sha256 === sha256 && resultOf(each) !== 'rejected')

  function check({ viewer }: Call) {
    if (!mayUpload(viewer)) throw new Refusal(403, '没有订单上传权限，请联系分公司负责人')
  }

  /** Decrypts the uploaded file. Throws if it is incomplete, damaged, altered or too large. */
  function open({ body, header }: Call): Buffer {
    // The checks run from outside to inside: first the digest of the sealed bytes, which reveals
    // damage in transit, then decryption, then size and digest of the content.
    const sealed = body.file
    if (!(sealed instanceof Uint8Array)) throw new Refusal(422, '上传内容不完整')
    if (sha256Of(sealed) !== header('X-Cipher-Sha256'))
      throw new Refusal(422, '文件在路上损坏了，请重新上传')
    const file = unseal(sealed)
    if (file === null) throw new Refusal(422, '文件解不开，请重新上传')
    // The size arrives as text in the form, hence the conversion before comparing.
    if (String(file.length) !== body.size || sha256Of(file) !== body.sha256)
      throw new Refusal(422, '文件和登记的对不上，请重新上传')
    // Exactly 20 * 1024 * 1024 = 20,971,520 bytes are still accepted.
    if (file.length > MAX_MB * 1024 * 1024)
      throw new Refusal(413, `超过 ${MAX_MB} 兆，请缩短日期段分开导出`)
    return file
  }

  /**
   * Reads from a file which shop and days its orders belong to. `fault` is the reason why the data
   * centre will reject the file, or null.
   */
  async function inspectFile(
    file: Buffer,
    { shops }: { shops: readonly { name: string; code: string }[] },
  ) {
    // A file that can't be parsed isn't an error here; it becomes a fault like any other
    // unreadable content.
    const found = await findOrders(new Uint8Array(file)).catch(() => null)
    const [start = '', end = ''] = [found?.days[0], found?.days.at(-1)]
    // Takes the first shop in the list whose name is among the sellers, even if the file contains
    // several.
    const shop = shops.find(({ name }) => found?.sellers.has(name))
    const contents = { shop: shop?.code ?? '', start, end }
    // Without sellers or days the file has no usable orders. This is tested before the shop, so
    // that the reason names the missing columns rather than a foreign shop.
    if (!found || found.sellers.size === 0 || !start)
      return { ...contents, fault: '没有读到订单：表头要有「卖家会员名」和「订单创建时间」' }
    return { ...contents, fault: shop ? null : '卖家会员名不是本公司的店铺' }
  }

  return {
    'GET /api/orderupload/status': ({ viewer }) => ({
      allowed: mayUpload(viewer),
      reason: mayUpload(viewer) ? null : '没有订单上传权限，请联系分公司负责人',
    }),

    'GET /api/orderupload/overview': (call) => {
      check(call)
      const { companies } = scopeOf(call)
      const shops = companies.flatMap((company) => company.shops)
      // Limits everything below, including the counts, to the companies in the viewer's scope.
      const own = uploads.filter(({ company }) => companies.some(({ id }) => id === company))
      // Filtering keeps the order, so the first element is the latest pending upload.
      const waiting = own.filter((each) => resultOf(each) === 'uploaded')
      return {
        max_mb: MAX_MB,
        key_id: KEY_ID,
        branch: companies.length === 1 ? companies[0]?.name : '集团各公司',
        sellers: Object.fromEntries(shops.map(({ name, code }) => [name, code])),
        shop_short: Object.fromEntries(shops.map(({ name, code }) => [code, name])),
        shops: shops.map(({ code }) => code),
        tasks: segmentsOfDay(companies, dayOf(now()), own, resultOf),
        tasks_pushed_at: `${dayOf(now())} 06:20:00`,
        pending: {
          count: waiting.length,
          last_at: waiting[0] ? clock(waiting[0].at) : '',
          last_user: waiting[0]?.username ?? '',
        },
        history: own.slice(0, HISTORY_MOST).map((each) => ({
          batch_no: `B${dayOf(each.at).replaceAll('-', '')}${each.sha256.slice(0, 4)}`,
          username: each.username,
          file_name: each.fileName,
          uploaded_at: clock(each.at),
          status: resultOf(each),
          message: resultOf(each) === 'rejected' ? each.fault : '',
          shop_name: each.shop,
          shop_code: each.shop,
          date_range: each.start && spanOf(each),
        })),
      }
    },

    'POST /api/orderupload/check': (call) => {
      const known = validEntries(call.body.sha256s, (digest) => twinOf(str(digest)) ?? null)
      // Shortens the time to month, day, hour and minute: characters 5 to 15 of the clock text.
      const noteOf = ({ sha256, at, username }: Upload) => [
        sha256,
        `${clock(at).slice(5, 16)} ${username} 已传过`,
      ]
      return { exists: Object.fromEntries(known.map(noteOf)) }
    },

    'POST /api/orderupload/upload': async (call) => {
      // Comes first, so that nothing is decrypted for viewers without the permission.
      check(call)
      const file = open(call)
      const sha256 = sha256Of(file)
      // Compares the decrypted content, because the digest of the sealed bytes isn't stored.
      if (twinOf(sha256)) throw new Refusal(409, '这份文件已传过，不用再传')
      const { viewer, session, body } = call
      const company = companyOf(viewer.company)
      const shops = scopeOf(call).companies.flatMap((each) => each.shops)
      const found = await inspectFile(file, { shops })
      // The upload belongs to the company that owns the recognised shop. If no shop was
      // recognised, the viewer's own company is used.
      const owner = COMPANIES.find((each) => each.shops.some(({ code }) => code === found.shop))
      // A file with a fault is stored and confirmed as well; its rejection appears in the history
      // once `wait` has passed. It goes to the front to keep the list newest first.
      uploads.unshift({
        ...found,
        company: (owner ?? company)?.id ?? '',
        sha256,
        at: now(),
        username: session.person.name,
        fileName: str(body.name) ?? '',
      })
      // Always false here, since a duplicate has already ended with a 409.
      return { ok: true, duplicate: false }
    },
  }
}
