/*
 * Tests the preferences model against an in-memory main process and service, and the text
 * functions on their own. `setUp` returns a `world` that the fakes read at each call, so a test
 * changes a field and later calls answer accordingly. `sent` and `lastToast` show what went out
 * and what the user was told.
 */
import { expect, test } from 'vitest'
import { DEFAULT_FOCUS, focusStateOf } from '../../../../core/focus'
import { DEFAULT_LOCAL_BEHAVIOR } from '../../../../core/local_behavior'
import type { SettingsResetResult } from '../../../../shared/preferences'
import { UPDATE_CHECK_RUNS } from '../../../../shared/records'
import type { ApiResult, AppInfo, UpdateReply } from '../../../../shared/records'
import { createToasts } from '../../../base/toasts'
import { conclusionOf, isUpToDate } from './preference_texts'
import { createPreferences } from './preferences_model'
import { botLine, botTag } from './reminding/qq_bot_texts'

/**
 * `ok` follows from the status: 200 gives true, 403 and 500 give false. `error` stays null, so the
 * expected messages don't come from the response itself.
 */
const result = (status: number, data: unknown = null): ApiResult => ({
  ok: status < 300,
  status,
  data,
  error: null,
  noAudioReason: null,
})

/**
 * Has the field names of the service, which `readQqBot` translates. The bot is connected but
 * disabled, so the first toggle enables it.
 */
const BOT = { configured: true, enabled: false, bound: true, app_id: '42', state_text: '已连接' }
const RESET: SettingsResetResult = { ok: true, local: true, server: 'ok' }

/** A promise stands for a slow response. */
type SlowOrReady = ApiResult | Promise<ApiResult>

/** The model of the screen, with stand-ins for the main process and the service. */
function setUp() {
  const { toast, toasts } = createToasts()
  // Collects calls in their order. Changes to popup speech, local settings and auto-launch are not
  // recorded; they show in `world` or in the model.
  const sent: unknown[] = []
  const world = {
    readOnly: false,
    /** Makes the main process fail to save settings. */
    diskFull: false,
    voices: result(200, { voices: ['a', '', 7, 'b'], current: null }) as SlowOrReady,
    // Echoes the requested voice by default. A test replaces the function to make saving fail.
    savedVoice: (voice: string) => result(200, { voice }),
    bot: result(200, BOT) as SlowOrReady,
    reset: RESET,
    autoLaunchWorks: true,
    voice: { enabled: true, volume: 30, notice: '今天的朗读次数用完了' as string | null },
    focus: focusStateOf(DEFAULT_FOCUS, 0),
    local: { ...DEFAULT_LOCAL_BEHAVIOR, status: '全天播报' },
  }
  // On a full disk the result is null and `write` is not run, so `world` keeps its old values.
  const save = <T>(write: () => T) => Promise.resolve(world.diskFull ? null : write())
  const record = <T>(what: unknown, response: T) => {
    sent.push(what)
    return Promise.resolve(response)
  }

  const model = createPreferences({
    readOnly: () => world.readOnly,
    toast,
    host: {
      appInfo: () => Promise.resolve({ autoLaunch: true } as AppInfo),
      popupVoiceGet: () => Promise.resolve(world.voice),
      popupVoiceSet: (prefs) => save(() => (world.voice = { ...world.voice, ...prefs })),
      popupVoiceAck() {
        // The notice is gone from the next `popupVoiceGet`, as it is handed out until it is marked
        // as read.
        world.voice = { ...world.voice, notice: null }
        return Promise.resolve()
      },
      quietGet: () => Promise.resolve(world.focus),
      quietAct(act) {
        sent.push(act)
        // A start makes the mode active and any other action makes it inactive. The choice has no
        // effect on this state.
        return save(() => (world.focus = { ...world.focus, active: act.action === 'start' }))
      },
      localGet: () => Promise.resolve(world.local),
      localSet: (change) => save(() => (world.local = { ...world.local, ...change })),
      // Answers with the state that was reached, so a request to switch on yields false when
      // auto-launch doesn't work.
      setAutoLaunch: (on) => Promise.resolve(world.autoLaunchWorks && on),
      settingsReset: () => record('reset', world.reset),
    },
    voices: {
      voices: () => Promise.resolve(world.voices),
      saveVoice: (voice) => record(voice, world.savedVoice(voice)),
    },
    bots: {
      mine: () => Promise.resolve(world.bot),
      // The third argument is the wanted `enabled`, which comes back in the saved bot.
      save: (...bot) => record(bot, result(200, { ...BOT, enabled: bot[2] })),
    },
    hearSample: (voice) => record(`hear ${voice}`, undefined),
    beep: (volume) => record(`beep ${String(volume)}`, undefined),
    keepInfo: () => undefined,
    updates: {
      check: () => record('check', { status: 'none', message: '已是最新版本' }),
      install: () => record('install', undefined),
      loadPending: () => Promise.resolve(),
    },
  })
  // `model.load` covers the settings on this computer, so the loads from the service are started
  // beside it.
  const load = () => Promise.all([model, ...model.loads].map((each) => each.load()))
  return { world, model, load, sent, lastToast: () => toasts.value.map(({ text }) => text).at(-1) }
}

test('stored settings are shown, and a notice about failed speech stays after it is marked as read', async () => {
  const { world, model, load } = setUp()
  await load()
  const { speech, qq, startup } = model
  // The empty text and the number 7 among the voices of `world` are dropped.
  expect(speech.offer.state.data).toEqual({ voices: ['a', 'b'], current: null })
  // With no current voice, the first one on offer counts as selected.
  expect([speech.selected(), speech.state.notice]).toEqual(['a', '今天的朗读次数用完了'])
  // The notice in `world` is already null because loading marked it as read, though the model
  // still shows it.
  expect([qq.state.bot?.appId, startup.state.autoLaunch, world.voice.notice]).toEqual([
    '42',
    true,
    null,
  ])
  // This second read gets no notice from the host, and the text must survive that.
  await speech.loadPopup()
  expect(speech.state.notice).toBe('今天的朗读次数用完了')
})

// The last case has status 200: an offer without voices counts as a failure, too.
test.each([
  [result(403), '没有权限查看'],
  [result(500), '数据服务暂时不可用'],
  [result(200, { voices: [] }), '暂时没有可选音色'],
])('a response with status $status and no voices shows $1', async (response, text) => {
  const { world, model } = setUp()
  world.voices = response
  await model.speech.offer.load()
  expect(model.speech.offer.state).toMatchObject({ kind: 'failed', text })
})

test('a new voice is selected only if the service has saved it', async () => {
  const { world, model, load, lastToast } = setUp()
  await load()
  await model.speech.saveVoice('b')
  expect([model.speech.state.current, lastToast()]).toEqual(['b', '音色已保存'])

  // Both responses must leave 'b' selected: a save that fails, and one that succeeds without
  // naming the saved voice.
  for (const [response, text] of [
    [result(500), '数据服务暂时不可用'],
    [result(200, {}), '后台没有返回已保存音色，当前选择已恢复'],
  ] as const) {
    world.savedVoice = () => response
    await model.speech.saveVoice('a')
    expect([model.speech.selected(), lastToast()]).toEqual(['b', text])
  }
})

// Speech is on at first, so the first try plays 'a'. After the toggle, the second try beeps at the
// stored volume of 30.
test('the test button plays the voice, or a beep if reading aloud is disabled', async () => {
  const { model, load, sent } = setUp()
  await load()
  await model.speech.tryOut()
  await model.speech.toggle()
  await model.speech.tryOut()
  expect(sent).toEqual(['hear a', 'beep 30'])
})

test('a switch changes only if its setting has been saved', async () => {
  const { world, model, load, sent, lastToast } = setUp()
  await load()
  const { speech, qq, focus, startup } = model
  const seen: unknown[] = []
  // Notes the shown value and the newest toast after each press, so that one comparison at the end
  // covers both.
  const press = async (toggle: () => Promise<void>, shown: () => unknown) => {
    await toggle()
    seen.push([shown(), lastToast()])
  }

  await press(speech.toggle, speech.isOn)
  await press(qq.toggle, () => qq.state.bot?.enabled)
  focus.choose('30')
  // This key is not on offer and must be ignored, so the start below is sent with '30'.
  focus.choose('45')
  await press(focus.toggle, () => focus.focus.value?.active)
  await press(focus.toggle, () => focus.focus.value?.active)
  await press(startup.toggleTray, () => startup.local.value?.closeToTray)
  // Affects the writes that go through `save`. Auto-launch doesn't, so its next press still
  // succeeds and switches it off.
  world.diskFull = true
  await press(startup.toggleSpeakHours, () => startup.local.value?.speakHoursEnabled)
  await press(startup.toggleAutoLaunch, () => startup.state.autoLaunch)
  // Auto-launch is off by now, so the next press asks for on and gets false back.
  world.autoLaunchWorks = false
  await press(startup.toggleAutoLaunch, () => startup.state.autoLaunch)

  expect(seen).toEqual([
    [false, '已关闭语音提醒，新提醒只响提示音'],
    [true, 'QQ 提醒已打开'],
    [true, '已开启专注模式'],
    [false, '已结束专注模式，新提醒会照常弹窗和朗读'],
    [false, '关窗就退出，提醒收不到'],
    [false, '设置没存上，请稍后再试'],
    [false, '已关闭开机自启'],
    [false, '开机自启没设上（开发版不写系统设置，或被系统拦了）'],
  ])
  // The null is the secret: switching reminders sends none, and the service keeps the one it has.
  expect(sent).toEqual([['42', null, true], { action: 'start', choice: '30' }, { action: 'stop' }])
})

test('nothing can be changed while viewing the client as somebody else', async () => {
  const { world, model, load, sent } = setUp()
  await load()
  // Set after loading, so that the actions have values to work on and are stopped by the read-only
  // check, not by missing data.
  world.readOnly = true
  // `structuredClone` throws on functions, so `savedVoice` is blanked here and in the comparison
  // at the end.
  const before = structuredClone({ ...world, savedVoice: null })
  const { speech, qq, focus, startup } = model
  const all = [speech.toggle, speech.sample, speech.tryOut, qq.toggle, focus.toggle]
  all.push(focus.togglePierce, startup.toggleAutoLaunch, startup.toggleTray)
  all.push(startup.toggleSpeakHours, model.reset, model.checkUpdate, model.installUpdate)
  // Runs them one after another, so that no action is skipped merely because another is still in
  // progress.
  for (const act of all) await act()
  await speech.saveVoice('b')
  expect([sent, startup.state.autoLaunch, speech.selected()]).toEqual([[], true, 'a'])
  expect({ ...world, savedVoice: null }).toEqual(before)
})

test('a late response from before a reset does not bring old settings back', async () => {
  const { world, model, load } = setUp()
  // Keeps the resolvers, so that the test decides when the old responses arrive.
  const respondLate: (() => void)[] = []
  const late = (data: unknown) =>
    new Promise<ApiResult>((resolve) => respondLate.push(() => resolve(result(200, data))))
  // The old responses differ from the new ones in both values, 'b' against 'a' and enabled against
  // disabled, so a mix-up would show.
  world.voices = late({ voices: ['a', 'b'], current: 'b' })
  world.bot = late({ ...BOT, enabled: true })
  const first = load()
  // The test relies on the first load having taken the late promises above; the loads within the
  // reset get these responses.
  world.voices = result(200, { voices: ['a', 'b'], current: 'a' })
  world.bot = result(200, BOT)
  await model.reset()
  // The old responses arrive after the reset has finished and must be dropped.
  respondLate.forEach((respond) => respond())
  await first
  expect([model.speech.state.current, model.qq.state.bot?.enabled]).toEqual(['a', false])
})

// Each case lists its differences from `RESET`, the complete reset, and the toast that it must
// lead to.
test.each<[string, Partial<SettingsResetResult>, string]>([
  ['a complete reset', {}, '已恢复默认偏好'],
  [
    'a reset that the service does not support',
    { server: 'unavailable' },
    '本机偏好已恢复；提醒设置的这项功能还没开通',
  ],
  [
    'a reset that fails on the service',
    { ok: false, server: 'failed' },
    '服务端的提醒设置没恢复，请稍后再试',
  ],
  [
    'a reset that fails on this computer',
    { ok: false, local: false },
    '恢复默认没完成：本机有一项设置没存上，请稍后再试',
  ],
])('%s shows the message $2', async (_, change, text) => {
  const { world, model, lastToast } = setUp()
  world.reset = { ...RESET, ...change }
  await model.reset()
  // Nothing was loaded before the reset, so a value for `closeToTray` shows that the reset read
  // the local settings again, even when it failed.
  expect([lastToast(), model.startup.local.value?.closeToTray]).toEqual([text, true])
})

/**
 * The shape that `readQqBot` returns, in contrast to `BOT` with the names of the service.
 */
const bot = { configured: true, enabled: true, bound: true, appId: '42', stateText: '已连接' }

// The first two cases both have no bot; the error text alone tells loading from failure.
test.each([
  ['that is loading', null, '', '读取中', '正在查绑定状态'],
  ['that failed to load', null, '没有权限查看', '状态不可用', '没有权限查看'],
  ['that is connected', bot, '', '已绑定、已连接', 'OA 不在线时可由专属机器人发到本人 QQ'],
  [
    'that is connected but disabled',
    { ...bot, enabled: false },
    '',
    '已绑定、已连接，已停用',
    '机器人已连接但提醒已停用',
  ],
  ['that lost its connection', { ...bot, stateText: '连接中断' }, '', '连接中断', '连接中断'],
  ['without a known state', { ...bot, stateText: null }, '', '未绑定', '机器人状态暂时取不到'],
  [
    'that is not set up',
    { ...bot, configured: false, bound: false, stateText: null },
    '',
    '未绑定',
    '还没配置专属 QQ 机器人；先去「绑定机器人」配好再来开',
  ],
])('a QQ bot %s has the tag $3 and the text $4', (_, record, error, tag, line) => {
  // The last argument lets the user set up bots, so the bot that is not set up gets the hint to do
  // so.
  expect([botTag(record, error), botLine(record, error, true)]).toEqual([tag, line])
})

test('speech, QQ reminders and focus mode are summed up in one sentence', () => {
  const focus = { ...focusStateOf(DEFAULT_FOCUS, 0), active: true }
  const on = { enabled: true, volume: 80 }
  const voice = 'zh_female_cancan_mars_bigtts'
  // In turn: nothing is known, the voice is unknown, the bot is not bound, and speech is off. In
  // the last case the voice is known but must not be named.
  expect([
    conclusionOf({ popupVoice: null, voice: null, bot: null, focus: null }),
    conclusionOf({ popupVoice: on, voice: null, bot, focus }),
    conclusionOf({ popupVoice: on, voice, bot: { ...bot, bound: false }, focus }),
    conclusionOf({ popupVoice: { ...on, enabled: false }, voice, bot, focus: null }),
  ]).toEqual([
    '语音提醒暂时取不到；QQ 提醒没开；专注模式没开。',
    '语音开着，音色暂时取不到；QQ 提醒开着；专注模式进行中。',
    '语音开着，音色「灿灿」；QQ 提醒没开；专注模式进行中。',
    '语音关着，只响提示音；QQ 提醒开着；专注模式没开。',
  ])
})

test('the client is up to date only if a completed update check found no new version', () => {
  // The second reply below has the status 'none' as well, so the message has to tell the two
  // apart.
  const reply = (status: UpdateReply['status'], message: string) => isUpToDate({ status, message })
  expect([
    reply('none', '已是最新版本'),
    reply('none', UPDATE_CHECK_RUNS),
    reply('error', '更新清单取不到'),
    isUpToDate(null),
  ]).toEqual([true, false, false, false])
})
