import { nextTick, reactive, shallowReactive, shallowRef } from 'vue'
import { obj } from '../../../core/tools/readers'
import { samePerson } from '../../base/same_person'
import { toast } from '../../base/toasts'
import type { ShowToast } from '../../base/toasts'
import { failedForms } from './failed_forms'

type WithinGroup<Group extends string, Value> = Value extends readonly unknown[]
  ? never
  : Value extends object
    ? `${Group}.${keyof Value & string}`
    : never

/** A field, or one within a group of fields: `recall.contact`. */
export type FieldOf<Fields> = {
  [Name in keyof Fields & string]: Name | WithinGroup<Name, Fields[Name]>
}[keyof Fields & string]

/** Why a form wasn't saved. The named fields get a red edge until they are changed. */
export interface Refusal<Fields> {
  readonly text: string
  readonly fields: readonly FieldOf<Fields>[]
}

export interface Saving {
  /** Whether the same person is still there; asked between two requests. */
  readonly isSame: () => boolean
  /** What the fields say is saved, and only a last step may still fail: they can't be changed. */
  readonly lock: () => void
}

export interface FormDeps<Fields> {
  /** Checks the fields and saves them; null once that is done, else why not. */
  readonly save: (fields: Fields, saving: Saving) => Promise<string | Refusal<Fields> | null>
  /** What follows a save, such as a toast and a reload; also when the form was left meanwhile. */
  readonly done?: (fields: Fields) => void
  readonly toast?: Pick<ShowToast, 'error'>
  readonly who?: () => unknown
}

/** How many forms were opened so far. */
let openings = 0

/** An emptied control gives null or nothing where the field began as an empty text. */
const written = (fields: object) => JSON.stringify(fields, (_, value: unknown) => value ?? '')

function valueAt(fields: object, name: string): unknown {
  const [, group = name, key] = /^(.+?)\.(.+)$/.exec(name) ?? []
  const value: unknown = Reflect.get(fields, group)
  return key === undefined ? value : obj(value)?.[key]
}

/**
 * One opening of a form: what stands in its fields, and how saving goes. Each opening makes a new
 * one, so an answer that comes late closes no other.
 *
 *     const form = shallowRef<Form<{ title: string }>>()
 *     const open = () => (form.value = createForm({ title: '' }, { save, done: reload }))
 *
 *     <form_dialog v-if="form" :form="form" title="新建计划" yes="保存">
 *       <el-form-item label="计划标题" required :error="form.refusalOf('title')">
 *         <el-input v-model="form.fields.title" />
 */
export function createForm<Fields extends object>(start: Fields, deps: FormDeps<Fields>) {
  const fields = reactive(start) as Fields
  const state = shallowReactive({
    open: true,
    busy: false,
    locked: false,
    problem: '',
    /** The form was closed while it was being saved, and the saving failed. */
    hasFailedLater: false,
  })
  /** The fields that were refused, each with what stood in it. */
  const refused = shallowRef<ReadonlyMap<string, unknown>>(new Map())
  let started = written(fields)
  const lock = () => void (state.locked = true)
  let name = ''
  let place: 'nowhere' | 'drawn' | 'left' = 'nowhere'
  let isSame = () => true
  const key = (openings += 1)

  function reopen() {
    Object.assign(state, { open: true, hasFailedLater: false })
    failedForms.delete(key)
  }
  function discard() {
    state.hasFailedLater = false
    failedForms.delete(key)
  }
  /** Tells somebody who has left the form, which nothing can show any more. */
  const reportProblem = () =>
    (deps.toast ?? toast).error([name, state.problem].filter(Boolean).join('：'))

  /** Called by the component that shows the form, under a title. Returns a function for when it no longer does. */
  function draw(title: string) {
    name = title
    place = 'drawn'
    return () => {
      place = 'left'
      // Another component may show the form in the next moment.
      void nextTick(() => {
        if (!state.hasFailedLater || place !== 'left') return
        if (isSame()) reportProblem()
        discard()
      })
    }
  }

  async function save() {
    if (state.busy) return
    isSame = samePerson(deps.who)
    Object.assign(state, { busy: true, problem: '' })
    refused.value = new Map()
    let answer: Awaited<ReturnType<typeof deps.save>>
    try {
      answer = await deps.save(fields, { isSame, lock })
    } finally {
      state.busy = false
    }
    if (!isSame()) return
    if (answer === null) {
      state.open = false
      deps.done?.(fields)
      return
    }
    const refusal = typeof answer === 'string' ? { text: answer, fields: [] } : answer
    state.problem = refusal.text
    refused.value = new Map(refusal.fields.map((field) => [field, valueAt(fields, field)]))
    // Somebody who has left the form believes that it was saved.
    if (state.open && place !== 'left') return
    if (place === 'drawn') {
      state.hasFailedLater = true
      failedForms.set(key, { name, problem: refusal.text, reopen, discard })
    } else reportProblem()
  }

  return Object.freeze({
    /** Tells openings apart: what is drawn for one is never reused for the next. No symbol: slots ignore those. */
    key,
    fields,
    state,
    save,
    draw,
    reopen,
    close: () => void (state.open = false),
    /** For the field's `error`: the refusal while it still holds for the field. */
    refusalOf: (field: FieldOf<Fields>) =>
      refused.value.has(field) && refused.value.get(field) === valueAt(fields, field)
        ? state.problem
        : '',
    /** What the form has filled in by itself, such as an only choice, is nobody's work to lose. */
    settle: () => void (started = written(fields)),
    /** Whether closing the form would lose something. */
    isUnsaved: () => !state.locked && written(fields) !== started,
  })
}

export type Form<Fields extends object = object> = ReturnType<typeof createForm<Fields>>
