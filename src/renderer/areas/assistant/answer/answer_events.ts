/** Builds an answer from the events that the service streams. */
import { isAiV2Tier } from '../../../../core/ai_events'
import type { AiV2Tier } from '../../../../core/ai_events'
import {
  nonBlank,
  int,
  isObj,
  validEntries,
  list,
  num,
  obj,
  isOneOf,
  shortLine,
} from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { askUserOf, skillOf, STEP_STATUSES } from './ai_answer'
import type { V2Answer, V2Block, V2ColumnMeta, V2Skill, V2Step } from './ai_answer'
import { AI_V2_BACKGROUND_TEXT } from './ai_answer_texts'

export const ANSWER_FAILED = '这次提问没有成功，请稍后再试'
const MOST_FOLLOWUPS = 3
const DEFAULT_ETA_MINUTES = 2

/**
 * Stands in for data that isn't an object, so that the readers find missing fields instead of
 * throwing.
 */
const NOTHING: Rec = Object.freeze({})
const texts = (value: unknown) => validEntries(value, nonBlank)
const tierOf = (value: unknown): AiV2Tier | null => (isAiV2Tier(value) ? value : null)
const isStepStatus = isOneOf(STEP_STATUSES)

/** Returns the list with `entry` in place of the entry that `isSame` finds, or else at the end. */
function replaceOrAdd<T>(all: readonly T[], entry: T, isSame: (other: T) => boolean): readonly T[] {
  // The check for -1 is needed because `with(-1, entry)` would replace the last entry. Both
  // branches return a new array, so earlier answers keep theirs.
  const at = all.findIndex(isSame)
  return at < 0 ? [...all, entry] : all.with(at, entry)
}

/**
 * Null without an ID, since updates find their step by it. A missing or unknown status counts as
 * running, which makes `withStep` complete the other running steps.
 */
export function stepOf(data: unknown): V2Step | null {
  const step = obj(data) ?? NOTHING
  const id = nonBlank(step.id)
  if (id === null) return null
  // The last choice for the detail, and used only if it contains a Chinese character.
  const tool = nonBlank(obj(step.tool)?.label)
  return Object.freeze({
    id,
    label: nonBlank(step.label) ?? id,
    status: isStepStatus(step.status) ? step.status : 'running',
    ms: int(step.ms) ?? 0,
    detail:
      nonBlank(step.detail) ??
      nonBlank(step.note) ??
      (tool !== null && /[\u4e00-\u9fff]/.test(tool) ? tool : null),
  })
}

const cellText = (value: unknown): string => {
  // Only null and undefined become empty; 0 and `false` are shown as text.
  if (value === null || value === undefined) return ''
  return typeof value === 'object' ? JSON.stringify(value) : String(value as string | number)
}

function columnMetaOf(value: unknown): V2ColumnMeta | null {
  // An unreadable entry stays in the list as null, so that the metadata keeps lining up with the
  // columns by index.
  if (!isObj(value)) return null
  const { direction } = value
  return {
    direction: direction === 'higher_better' || direction === 'lower_better' ? direction : null,
    valueKind: value.value_kind === 'change' ? 'change' : 'level',
  }
}

/**
 * A block needs a known kind and a reference, which may also come as `id`; later versions are
 * matched by the two. Rows that aren't arrays are dropped, but empty cells within a row are kept.
 */
export function blockOf(data: unknown): V2Block | null {
  const block = obj(data) ?? NOTHING
  const ref = nonBlank(block.ref) ?? nonBlank(block.id)
  const { kind } = block
  if ((kind !== 'table' && kind !== 'chart') || ref === null) return null
  return Object.freeze({
    kind,
    ref,
    title: nonBlank(block.title) ?? (kind === 'table' ? '数据表' : '数据图'),
    // Columns without a heading are kept, or the cells of a row would move to the wrong columns.
    columns: list(block.columns).map(cellText),
    rows: list(block.rows)
      .filter(Array.isArray)
      .map((row: readonly unknown[]) => row.map(cellText)),
    columnMeta: list(block.column_meta).map(columnMetaOf),
    chart: block.chart ?? null,
    note: nonBlank(block.note) ?? '',
  })
}

function withStep(answer: V2Answer, step: V2Step): V2Answer {
  // Only a step that arrives as running completes the others; pending and failed ones stay as they
  // are. If the same step arrives as running again, it is marked done here and then replaced by
  // its new running version.
  const before =
    step.status === 'running'
      ? answer.steps.map((each) =>
          each.status === 'running' ? { ...each, status: 'done' as const } : each,
        )
      : answer.steps
  return { ...answer, steps: replaceOrAdd(before, step, ({ id }) => id === step.id) }
}

function withSkill(answer: V2Answer, skill: V2Skill): V2Answer {
  // The first version of a skill wins; a repeated event changes nothing.
  const isKnown = answer.skills.some(({ name }) => name === skill.name)
  return isKnown ? answer : { ...answer, skills: [...answer.skills, skill] }
}

/**
 * The skills listed in the `done` event, or those from earlier events if it lists none. Skills that
 * are already known keep their title.
 */
function endedSkills({ skills }: V2Answer, data: Rec): readonly V2Skill[] {
  // Version null from an earlier event and '2' from `done` give '2'; if `done` has no version, the
  // earlier one stays.
  const listed = validEntries(data.skills, skillOf).map((skill) => {
    const known = skills.find(({ name }) => name === skill.name)
    return known ? { ...known, version: skill.version ?? known.version } : skill
  })
  // A list that isn't empty is final: earlier skills that it doesn't name are dropped.
  return listed.length > 0 ? listed : skills
}

/** Fields that the `done` event and a stored answer have in common. */
const commonFields = (before: V2Answer, data: Rec, messageId: unknown, tier: unknown) => ({
  messageId: int(messageId) ?? before.messageId,
  model: nonBlank(data.model) ?? before.model,
  tier: tierOf(tier) ?? before.tier,
  costYuan: num(data.cost_yuan) ?? before.costYuan,
  unverified: Array.isArray(data.unverified) ? texts(data.unverified) : before.unverified,
})

function failedBy(answer: V2Answer, data: Rec): V2Answer {
  // A stop isn't a failure, so any message sent with it is ignored. In both cases the text and
  // steps received so far remain.
  if (data.ended === 'stopped') return { ...answer, status: 'stopped', error: null }
  const error = shortLine(data.message) ?? shortLine(data.detail) ?? ANSWER_FAILED
  return { ...answer, status: 'failed', error }
}

/**
 * A fold returns a new answer, or the same one if the data is unusable. It must not change its
 * argument, which `reduceV2Answer` has frozen or may still be shown.
 */
type Fold = (answer: V2Answer, data: Rec) => V2Answer

/**
 * The keys are the event names as the service sends them. A name without an entry here ends the
 * answer as failed, so a new event needs a fold even if it is to be ignored.
 */
const FOLDS: Readonly<Record<string, Fold>> = Object.freeze<Record<string, Fold>>({
  estimate: (answer, data) => ({
    ...answer,
    estimate: {
      seconds: num(data.seconds),
      budgetSeconds: num(data.budget_seconds),
      text: nonBlank(data.text),
    },
  }),
  step(answer, data) {
    const step = stepOf(data)
    return step ? withStep(answer, step) : answer
  },
  skill(answer, data) {
    const skill = skillOf(data)
    return skill ? withSkill(answer, skill) : answer
  },
  // Don't trim: a piece may be only the line break between two paragraphs or list items.
  delta: (answer, { text }) =>
    typeof text === 'string' && text !== ''
      ? { ...answer, text: answer.text + text, status: 'streaming' }
      : answer,
  // Kind and reference together identify a block: a chart `T1` doesn't replace a table `T1`.
  block(answer, data) {
    const block = blockOf(data)
    if (!block) return answer
    const isSame = ({ kind, ref }: V2Block) => kind === block.kind && ref === block.ref
    return { ...answer, blocks: replaceOrAdd(answer.blocks, block, isSame) }
  },
  followups(answer, data) {
    // Blank entries are dropped before the cut to three, and an empty result keeps the earlier
    // follow-ups.
    const followups = texts(data.items).slice(0, MOST_FOLLOWUPS)
    return followups.length > 0 ? { ...answer, followups } : answer
  },
  // An unreadable question doesn't remove an earlier one.
  ask_user: (answer, data) => ({ ...answer, askUser: askUserOf(data) ?? answer.askUser }),
  // The status stays unchanged, but a `background` that isn't null is enough for `isAnswerRunning`
  // to return false.
  background: (answer, data) => ({
    ...answer,
    background: {
      steps: texts(data.steps),
      etaMinutes: int(data.eta_minutes) ?? DEFAULT_ETA_MINUTES,
      text: nonBlank(data.text) ?? AI_V2_BACKGROUND_TEXT,
    },
  }),
  // An empty `missing` still makes `gap` non-null, so the gap is recorded even if the event
  // doesn't name the data.
  gap: (answer, data) => ({ ...answer, gap: { missing: nonBlank(data.missing) ?? '' } }),
  // Fields that the event lacks keep their earlier values, and the streamed text isn't touched.
  done: (answer, data) => ({
    ...answer,
    status: 'done',
    conversationId: int(data.conversation_id) ?? answer.conversationId,
    ...commonFields(answer, data, data.message_id, data.tier),
    skills: endedSkills(answer, data),
  }),
  error: failedBy,
})

/** Applies one event of the stream to the answer. An unknown event counts as an error. */
export function reduceV2Answer(answer: V2Answer, event: string, data: unknown): V2Answer {
  // Follow-ups may come as a bare array; it is wrapped because their fold reads `items`.
  const read = event === 'followups' && Array.isArray(data) ? { items: data } : obj(data)
  // Looks at own keys only; otherwise an event called `toString` would find the inherited
  // function.
  const fold = Object.hasOwn(FOLDS, event) ? FOLDS[event] : undefined
  return Object.freeze((fold ?? failedBy)(answer, read ?? NOTHING))
}

/** Reads an answer from a stored conversation. */
export function answerFromV2History(message: Rec, blank: V2Answer): V2Answer {
  const { state } = message
  // Any state other than `failed` and `pending`, including none, is read as done.
  const isFailed = state === 'failed'
  const isPending = state === 'pending'
  // `blank` supplies what isn't read from the message here, such as steps, skills and the start
  // time. The message's own `id` serves as the message ID.
  return Object.freeze({
    ...blank,
    status: isFailed ? 'failed' : isPending ? 'thinking' : 'done',
    text: nonBlank(message.content) ?? '',
    blocks: validEntries(message.blocks, blockOf),
    ...commonFields(blank, message, message.id, message.model_tier),
    error: isFailed ? (shortLine(message.error_text) ?? ANSWER_FAILED) : null,
    stateNote: isPending ? '回答还没写完，后台完成后会出现在这里' : null,
  })
}
