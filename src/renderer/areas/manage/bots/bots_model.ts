/*
 * Holds the state behind the list of people and the user's own QQ bot. Reads go through separate
 * loads for people, companies, binding and bot. Writes go through the form from `configure` or the
 * shared `remove`, and both refuse to start for a read-only user or while another write is
 * running. After a successful write the known result is put into the loads first and a reload
 * follows, so the screen is right even if that reload fails. `configure` needs the bot to have
 * loaded before it opens a form.
 */
import { computed, reactive, shallowReactive, watch } from 'vue'
import type { ApiResult } from '../../../../shared/records'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { writeFailureText } from '../../../base/requests/write_failure'
import { isReadOnly } from '../../../base/roles'
import { samePerson } from '../../../base/same_person'
import type { Question } from '../../../kit/dialogs/confirm'
import { createForm } from '../../../kit/dialogs/form'
import type { Form } from '../../../kit/dialogs/form'
import { readQqBinding, readQqBot } from '../../settings/shared/qq_bot'
import type { QqBinding, QqBot, QqBotApi } from '../../settings/shared/qq_bot'
import { createPeopleLoads } from '../records/people_loads'
import type { PeopleLoadsDeps } from '../records/people_loads'
import { failureText, MALFORMED } from '../shared/manage_texts'
import { isFound } from '../shared/people'
import type { ManagePerson } from '../shared/people'
import { faultOf, removedOf } from './my_bot'
import type { BotFields } from './my_bot'

/**
 * Stands for the state after a removal, when there is no bot left to read.
 */
const NO_BOT: QqBot = {
  configured: false,
  enabled: false,
  bound: false,
  appId: null,
  stateText: null,
}
const UNBOUND: QqBinding = { bound: false, boundAt: null }

export interface BotsDeps extends PeopleLoadsDeps, Pick<ScreenDeps, 'who' | 'toast'> {
  readonly qq: QqBotApi
  readonly ask: (question: Question) => Promise<boolean>
}

/**
 * Lists people, and manages the user's own QQ bot and its binding. The service doesn't report the
 * bots of other people.
 */
export function createBots(deps: BotsDeps) {
  const { person, who, toast, qq, ask } = deps
  const { people, companies, scopeText } = createPeopleLoads(deps)
  const state = shallowReactive({
    keyword: '',
    open: false,
    form: null as Form<BotFields> | null,
    removing: false,
  })

  const binding = createLoad({
    async ask(_, { isCurrent }) {
      const response = readResponse(await qq.binding(), readQqBinding, failureText)
      // A load overtaken by a newer one skips the toast, so two overlapping loads announce the
      // connection once.
      if (response.data?.bound && isCurrent()) toast.success('QQ 已连上')
      return response
    },
  })
  const bot = createLoad({ ask: async () => readResponse(await qq.mine(), readQqBot, failureText) })
  const reload = () => Promise.all([binding, bot].map(({ load }) => load()))

  /** Shows the result of a write at once, even if the reload after it fails. */
  function show(now: QqBot) {
    // An unbound bot rules out a binding, so both loads change together. A bound one leaves the
    // binding alone, because the time of binding isn't part of the bot's data and has to come from
    // the reload.
    bot.change(() => now)
    if (!now.bound) binding.change(() => UNBOUND)
  }

  const readOnly = computed(() => isReadOnly(person()))
  /** True during a write. Others are blocked, as two could reach the service in the wrong order. */
  const writing = computed(() => state.removing || state.form?.state.busy === true)
  const isOwn = ({ personNo }: ManagePerson) => personNo === person()?.person_no
  const ownNumber = computed(() => bot.state.data?.appId ?? '')

  function configure() {
    // Null means that the bot hasn't loaded. The form can't open then, since `known` supplies its
    // first values and decides whether a password is required.
    const known = bot.state.data
    if (readOnly.value || writing.value || known === null) return
    const form = createForm<BotFields>(
      { appId: known.appId ?? '', secret: '', enabled: known.configured ? known.enabled : true },
      {
        // Returns null on success and otherwise what the form should report. An empty password is
        // sent as null, which `faultOf` lets through only for a bot that was already configured
        // when the form opened. If the answer can't be read, the save may still have taken effect,
        // so the state is reloaded instead of guessed.
        async save(fields) {
          const fault = faultOf(fields, known)
          if (fault) return fault
          const response = await qq.save(fields.appId.trim(), fields.secret || null, fields.enabled)
          if (!response.ok) return writeFailureText(response, failureText(response))
          const saved = readQqBot(response.data)
          if (saved) show(saved)
          else void reload()
          return saved ? null : MALFORMED
        },
        // The password has to be cleared here as well, because the watcher below skips a form that
        // was closed during the save.
        done(fields) {
          fields.secret = ''
          toast.success('机器人配置已保存')
          void reload()
        },
        toast,
        who,
      },
    )
    // Clears the password when the form closes. During a save the password is kept, because the
    // form opens again if saving fails.
    watch(
      () => form.state.open,
      (open) => {
        // Depends on the synchronous flush: `busy` must be read at the moment of closing. A
        // delayed callback could run after a failed save had ended and clear the password that the
        // reopened form needs.
        if (!open && !form.state.busy) form.fields.secret = ''
      },
      { flush: 'sync' },
    )
    state.form = form
  }

  /**
   * Removes the user's binding or bot after a confirmation. `read` returns the success message, or
   * null for a malformed response.
   */
  async function remove(
    question: Question,
    send: () => Promise<ApiResult>,
    read: (data: unknown) => string | null,
    onRemoved: () => void,
  ) {
    if (readOnly.value || writing.value) return
    // Taken before the dialog opens, so a change of person is noticed both while the question is
    // waiting and while the request is running.
    const isSame = samePerson(who)
    await ask({
      ...question,
      danger: true,
      async run() {
        // Set once the user has confirmed, not while the dialog is open. It covers the request
        // alone and is reset before the answer is handled.
        state.removing = true
        const response = await send()
        state.removing = false
        // The answer belongs to the previous person. Returning null here leaves the new person's
        // loads untouched and shows no message.
        if (!isSame()) return null
        if (!response.ok) return writeFailureText(response, failureText(response))
        const done = read(response.data)
        if (done !== null) onRemoved()
        // Runs for a malformed answer too, since the removal may have happened even though the
        // answer doesn't say so.
        void reload()
        if (done !== null) toast.success(done)
        return done === null ? MALFORMED : null
      },
    })
  }

  return reactive({
    state,
    people,
    companies,
    binding,
    bot,
    readOnly,
    writingText: computed(() => (writing.value ? '正在保存或解除绑定，请稍候' : null)),
    ownNumber,
    isOwn,
    scope: computed(scopeText),
    shown: computed(() =>
      (people.state.data ?? []).filter((each) =>
        isFound(state.keyword, [each.name, each.companyName, isOwn(each) ? ownNumber.value : null]),
      ),
    ),
    /** Checks whether the bot has connected, which happens when the user writes to it on QQ. */
    async checkConnection() {
      // Tests for exactly false: a binding that hasn't loaded gives undefined and is skipped, and
      // a connected one needs no check. Repeated calls therefore stop sending requests once the
      // bot has connected.
      if (binding.state.data?.bound === false) await binding.load()
    },
    refresh: () => Promise.all([people.load(), companies.load(), reload()]),
    configure,
    unbind: () =>
      remove(
        {
          title: '解除本人的 QQ 绑定',
          text: '解绑后将不能通过当前 QQ 接收提醒，需要时可重新绑定。',
          yes: '确定解绑',
        },
        qq.unbind,
        (data) => {
          // False counts as success, because the user ends up without a binding either way. Null
          // becomes the malformed message and leaves the shown binding as it was.
          const removed = removedOf(data)
          if (removed === null) return null
          return removed ? '已解除本人的 QQ 绑定' : '本人当前没有 QQ 绑定'
        },
        () => binding.change(() => UNBOUND),
      ),
    // The content of a successful answer isn't examined, so this never reports a malformed one.
    // Showing `NO_BOT` clears the binding along with the bot.
    removeBot: () =>
      remove(
        {
          title: '删除本人的机器人配置',
          text: '删除后机器人将停止发送提醒，已有绑定也会解除。',
          yes: '确定删除',
        },
        qq.remove,
        () => '已删除本人的机器人配置',
        () => show(NO_BOT),
      ),
  })
}

export type Bots = ReturnType<typeof createBots>
