import { computed, reactive, shallowReactive } from 'vue'
import { fmtNum } from '../../../../core/tools/numbers'
import type { Me } from '../../../../shared/records'
import { isOnlooker } from '../../../base/roles'
import type { saveCsv } from '../../../base/save_file'
import type { ShowToast } from '../../../base/toasts'
import type { HubScope } from '../shared/hub_api'
import { hidesUnread, TYPE_LABELS } from '../shared/message'
import type { Msg } from '../shared/message'
import { inboxScope, wantedRows } from './message_filter'
import type { MessageStore, MessageTab } from './message_store'

const HEAD = ['时间', '类别', '公司', '标题', '正文', '状态']

const lineOf = ({ time, type, company, title, body, read }: Msg) => [
  time,
  TYPE_LABELS[type],
  company,
  title,
  body,
  read ? '已读' : '未读',
]

export interface WorkspaceDeps {
  readonly messages: Pick<
    MessageStore,
    'state' | 'loadInbox' | 'refuseInbox' | 'markOne' | 'readAll'
  >
  readonly person: () => Me | null
  /** The company and shop that the top bar has chosen. */
  readonly view: () => HubScope
  readonly toast: ShowToast
  readonly save: typeof saveCsv
}

/** What one message screen shows of the inbox, and what can be done there. */
export function createMsgWorkspace(
  tab: MessageTab,
  { messages, person, view, toast, save }: WorkspaceDeps,
) {
  const state = shallowReactive({
    keyword: '',
    facet: 'all',
    selectedId: null as number | null,
    /** Whether everything is being marked read. */
    busy: false,
  })

  const rows = computed(() => wantedRows(messages.state.items, tab, state))
  const shown = reactive({
    rows,
    /** The row that the person chose, else the first one. */
    selected: computed(
      () => rows.value.find(({ id }) => id === state.selectedId) ?? rows.value[0] ?? null,
    ),
    unread: computed(() => rows.value.filter(({ read }) => !read).length),
    unreadMessages: computed(() => rows.value.reduce((sum, { foldUnread }) => sum + foldUnread, 0)),
    readOnly: computed(() => isOnlooker(person())),
  })

  async function refresh() {
    const scope = inboxScope(person(), view())
    if (scope === null) messages.refuseInbox(tab, '当前身份缺少所属公司，无法读取消息')
    else await messages.loadInbox(tab, scope.company, scope.shop)
  }

  function select(id: number) {
    state.selectedId = id
  }

  /** The top bar or the person has changed. */
  async function changeView() {
    state.facet = 'all'
    state.selectedId = null
    await refresh()
  }

  async function markRead(message: Msg) {
    if (shown.readOnly) return
    if (hidesUnread(message)) toast.info('这组较早的消息仍未读，请展开逐条查看')
    else if (await messages.markOne(message)) toast.success('已标为已读')
  }

  async function markAll() {
    if (shown.readOnly || state.busy) return
    state.busy = true
    const result = await messages.readAll()
    state.busy = false
    if (result) toast(result.text, result.complete ? 'info' : 'error')
  }

  function exportTable(name: string, lines: Parameters<typeof saveCsv>[1]) {
    if (lines.length < 2) toast.info('没有可导的数据')
    else save(`${name}.csv`, lines, { number: fmtNum })
  }

  function exportRows() {
    if (messages.state.failed || messages.state.loading)
      toast.warning('消息未取全，请刷新完成后导出')
    else exportTable(`消息_${tab}`, [HEAD, ...rows.value.map(lineOf)])
  }

  return Object.freeze({
    state,
    shown,
    messages: messages.state,
    refresh,
    select,
    changeView,
    markRead,
    markAll,
    exportRows,
  })
}

export type MsgWorkspace = ReturnType<typeof createMsgWorkspace>
