/*
 * Builds the state of the order upload screen from two loads, the user's permission and the
 * overview of segments, returned files and history. Everything shown is computed from these loads,
 * the person and the chosen shop, so a reload or another choice updates the texts, lists and
 * exports together. `recheck` has to run first: until the overview has arrived, the lists are
 * empty and the summary says at most that it is loading.
 */
import { computed, reactive, shallowReactive } from 'vue'
import { companyShortName } from '../../../../core/companies'
import { shanghaiDate } from '../../../../core/tools/days'
import { KEY_MISMATCH } from '../../../../shared/order_upload'
import type { Load } from '../../../base/model_kit/load'
import { saveRows } from '../../../base/model_kit/save_rows'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { isReadOnly } from '../../../base/roles'
import type { OrderStatus } from '../../../routes/order_status'
import {
  ALL_SHOPS,
  countSegments,
  historyRowsOf,
  returnedRowsOf,
  segmentRowsOf,
  shopChoicesOf,
  shopNameOf,
  shortTime,
} from './segments'
import type { UploadStore } from './upload_store'
import { denialOf } from './upload_texts'

export type OrderTab = 'segments' | 'returned' | 'history'

export interface OrderUploadDeps extends Pick<ScreenDeps, 'person' | 'now' | 'toast' | 'saveCsv'> {
  readonly uploads: UploadStore
  readonly status: Pick<Load<OrderStatus>, 'state' | 'load'>
  readonly canSeal: () => boolean
}

export function createOrderUpload({
  uploads,
  status,
  canSeal,
  person,
  now,
  ...deps
}: OrderUploadDeps) {
  // The only state that the screen itself changes; the exports and `shown` follow `shop`.
  const state = shallowReactive({ tab: 'segments' as OrderTab, shop: ALL_SHOPS })
  const overview = computed(() => uploads.overview.state.data)

  // A client that can't encrypt never waits, because the permission wouldn't change its notice.
  const isWaiting = computed(() => canSeal() && status.state.kind === 'loading')
  // Null while loading, since `denialOf` would take the missing data for a permission that failed
  // to load.
  const denial = computed(() => (isWaiting.value ? null : denialOf(canSeal(), status.state.data)))
  /** Why uploading is disabled; null if it isn't. */
  const disabledReason = computed(() => {
    // The order matters: the first reason that applies is shown, and a key mismatch is named only
    // to users who could otherwise upload.
    if (isWaiting.value) return '正在查询你的订单上传权限'
    if (denial.value) return denial.value.title
    if (isReadOnly(person())) return '当前是切换身份查看，整页只读'
    return uploads.isKeyMissing() ? KEY_MISMATCH : null
  })

  const company = () => {
    const me = person()
    return me ? companyShortName(me.company_id, me.company_name) : '本公司'
  }
  const scope = computed(() => {
    // Other users see their own company. Only head office gets its scope from the overview, so its
    // text depends on that load.
    if (!person()?.roles.some(({ role }) => role === 'hq')) return company()
    if (!overview.value) return '集团各公司（范围还没取到）'
    const { branch, shops, shopShort } = overview.value
    const names = shops.map((shop) => shopNameOf(shop, shopShort)).join('、')
    // Without shops the brackets are left out too; with the branch 集团 and the shop 'a' the result
    // is '集团（a）'.
    return branch ? branch + (names && `（${names}）`) : '订单站没给分公司范围'
  })

  // Counts the segments of all shops, whatever shop is chosen, so the summary stays the same while
  // filtering.
  const counts = computed(() => countSegments(overview.value?.segments ?? []))
  const segments = computed(() => (overview.value ? segmentRowsOf(overview.value) : []))
  const shown = computed(() =>
    segments.value.filter(({ shopCode }) => state.shop === ALL_SHOPS || shopCode === state.shop),
  )
  const returned = computed(() => (overview.value ? returnedRowsOf(overview.value) : []))
  const history = computed(() =>
    historyRowsOf(overview.value?.history ?? [], overview.value?.branch || company()),
  )

  const today = () => shanghaiDate(0, now())
  const pushedAt = computed(() => shortTime(overview.value?.tasksPushedAt ?? ''))
  /** Sums up what has to be uploaded; empty if the list failed to load. */
  const conclusion = computed(() => {
    // The overview is requested only after the permission has arrived, so waiting for either one
    // counts as loading.
    const isComing = isWaiting.value || uploads.overview.state.kind === 'loading'
    if (!overview.value) return isComing ? '正在取待上传清单。' : ''
    const { total, todo, overdue } = counts.value
    if (total > 0)
      return `要传 ${total} 段：待传 ${todo} 段、逾期 ${overdue} 段；${returned.value.length} 个文件被退回。`
    const place = `今天（${today()}）${scope.value}`
    // An empty list is ambiguous. Only a push time shows that the list arrived and holds nothing;
    // without one, the user is asked to query again.
    return pushedAt.value
      ? `${place}没有要传的段；清单更新于 ${pushedAt.value}。`
      : `${place}的待上传清单还没取到，清单更新时间为空；点「重新查询」再试。`
  })

  /** Describes the uploaded files that aren't processed yet; empty if there are none. */
  const waiting = computed(() => {
    const pending = overview.value?.pending
    // Covers both a missing overview and a count of 0.
    if (!pending?.count) return ''
    const last = `最近一个由 ${pending.lastUser} 在 ${shortTime(pending.lastAt)} 上传`
    return `另有 ${pending.count} 个文件已上传，${last}，等数据中心处理`
  })

  // `reactive` unwraps the computed values, so callers read `model.conclusion` without `.value`.
  // Destructuring the model would cut them off from updates.
  return reactive({
    state,
    isWaiting,
    denial,
    disabledReason,
    scope,
    counts,
    segments,
    shown,
    returned,
    history,
    pushedAt,
    conclusion,
    waiting,
    shops: computed(() => (overview.value ? shopChoicesOf(segments.value, overview.value) : [])),
    // Before the overview has loaded there are no short names to look up, so an empty table is
    // passed.
    shopName: (shop: string) => shopNameOf(shop, overview.value?.shopShort ?? {}),

    /** Reloads the permission and, if uploading is allowed, the overview. */
    async recheck() {
      // The permission must be awaited first, because the next line reads its result. Without
      // permission, the overview isn't requested and keeps its state.
      await status.load()
      if (status.state.data?.allowed) await uploads.overview.load()
    },

    exportSegments: () =>
      saveRows(deps, {
        name: `全部段_${today()}`,
        rows: shown.value,
        failureText: uploads.overview.state.text,
        emptyText: '现在没有可导出的段',
        done: (count) => `已导出 ${count} 段`,
        columns: [
          ['店铺', ({ shop }) => shop],
          ['日期段', ({ span }) => span],
          ['类型', ({ kind }) => kind],
          ['期限', ({ deadline }) => deadline],
          ['上传状态', ({ upload }) => upload],
          ['备注', ({ note }) => note],
        ],
      }),
    exportHistory: () =>
      saveRows(deps, {
        name: `上传历史_${today()}`,
        rows: history.value,
        failureText: uploads.overview.state.text,
        emptyText: '现在没有可导出的上传历史',
        done: (count) => `已导出最近 ${count} 条上传历史；更早的记录订单站没有给`,
        columns: [
          ['上传时间', ({ uploadedAt }) => uploadedAt],
          ['文件', ({ fileName }) => fileName],
          ['日期段', ({ dateRange }) => dateRange],
          ['结果', ({ status: result }) => result],
          ['上传人', ({ username }) => username],
        ],
      }),
  })
}
