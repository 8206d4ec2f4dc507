import { computed, reactive, shallowReactive, watch } from 'vue'
import { fmtNum } from '../../../../core/tools/numbers'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { isOnlooker } from '../../../base/roles'
import type { Question } from '../../../kit/dialogs/confirm'
import { hidesUnread, TYPE_LABELS } from '../records/message'
import type { Msg } from '../records/message'
import { wantedRows } from './message_filter'
import type { MessageTab } from './message_filter'
import type { MessageStore } from './message_store'
import { readAllQuestion } from './message_texts'

const HEAD = ['时间', '类别', '公司', '标题', '正文', '状态']

const lineOf = ({ time, type, company, title, body, read }: Msg) => [
  time,
  TYPE_LABELS[type],
  company,
  title,
  body,
  read ? '已读' : '未读',
]

/** The screens on which a row can be expanded. */
const EXPANDING: readonly MessageTab[] = ['all', 'system']

export interface WorkspaceDeps extends Pick<ScreenDeps, 'person' | 'toast' | 'saveCsv'> {
  readonly messages: Pick<MessageStore, 'state' | 'load' | 'follow' | 'markOne' | 'readAll'>
  readonly ask: (question: Question) => Promise<boolean>
}

/** One message screen's view of the inbox, with its filters, selection and actions. */
export function createMsgWorkspace(
  tab: MessageTab,
  { messages, person, toast, saveCsv, ask }: WorkspaceDeps,
) {
  const state = shallowReactive({
    keyword: '',
    facet: 'all',
    selectedId: null as number | null,
    /** True while all messages are being marked as read. */
    busy: false,
  })

  const rows = computed(() => wantedRows(messages.state.items, tab, state))

  /** The selected message, else the first row. */
  function selectedOf(previewed: Msg | null) {
    const row = rows.value.find(({ id }) => id === state.selectedId)
    if (row) return row
    // The service folds a message into the row of a newer one. The old message stays in the preview
    // while it matches the filters. There are no items while another company's messages are loading.
    const stays = previewed?.id === state.selectedId && messages.state.items.length > 0
    const [folded] = stays ? wantedRows([previewed], tab, state) : []
    return folded ?? rows.value[0] ?? null
  }

  const shown = reactive({
    rows,
    selected: computed<Msg | null>((previewed = null) => selectedOf(previewed)),
    unread: computed(() => rows.value.filter(({ read }) => !read).length),
    unreadMessages: computed(() => rows.value.reduce((sum, { foldUnread }) => sum + foldUnread, 0)),
    readOnly: computed(() => isOnlooker(person())),
  })

  // Keeps the previewed message selected when a newer one appears above it.
  watch(
    () => (messages.state.loading ? undefined : shown.selected?.id),
    (id) => (state.selectedId = id ?? state.selectedId),
    { immediate: true, flush: 'sync' },
  )

  function select(id: number) {
    state.selectedId = id
  }

  /** Called when the top bar's filters or the signed-in person have changed. */
  function changeView() {
    state.facet = 'all'
    state.selectedId = null
  }

  /** Resolves to whether the message was marked. */
  async function markRead(message: Msg): Promise<boolean> {
    if (shown.readOnly) return false
    if (hidesUnread(message)) {
      const place = EXPANDING.includes(tab) ? '' : '到「收到的提醒」'
      toast.info(`这组较早的消息仍未读，请${place}展开逐条查看`)
      return false
    }
    const isMarked = await messages.markOne(message)
    if (isMarked) toast.success('已标为已读')
    return isMarked
  }

  /** Marks all messages except urgent ones as read, even those that this screen doesn't show. */
  async function markAll() {
    if (shown.readOnly || state.busy) return
    const all = messages.state.items.filter(({ read }) => !read).length
    if (all > shown.unread && !(await ask(readAllQuestion(all, shown.unread)))) return
    state.busy = true
    const result = await messages.readAll()
    state.busy = false
    if (result) toast(result.text, result.complete ? 'info' : 'error')
  }

  /** Exports a table as CSV, unless the inbox is incomplete. The first line is the header. */
  function exportTable(name: string, lines: Parameters<typeof saveCsv>[1]) {
    if (messages.state.failed || messages.state.loading)
      toast.warning('消息未取全，请刷新完成后导出')
    else if (lines.length < 2) toast.info('没有可导的数据')
    else
      void saveCsv(`${name}.csv`, lines, {
        number: fmtNum,
        done: `已导出 ${lines.length - 1} 行`,
      })
  }

  const exportRows = () => exportTable(`消息_${tab}`, [HEAD, ...rows.value.map(lineOf)])

  return Object.freeze({
    state,
    shown,
    messages: messages.state,
    refresh: messages.load,
    /** Reloads the inbox and the unread count after a drawer or menu has changed messages. */
    follow: messages.follow,
    select,
    changeView,
    markRead,
    markAll,
    exportTable,
    exportRows,
  })
}

export type MsgWorkspace = ReturnType<typeof createMsgWorkspace>
