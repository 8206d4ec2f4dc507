import { nextTick, reactive, shallowReactive, shallowRef } from 'vue'
import { obj } from '../../../core/tools/readers'
import { text } from '../../../core/tools/shapes'
import { samePerson } from '../../base/same_person'
import { toast } from '../../base/toasts'
import type { ShowToast } from '../../base/toasts'
import { failedForms } from './failed_forms'

type WithinGroup<Group extends string, Value> = Value extends readonly unknown[]
  ? never
  : Value extends object
    ? `${Group}.${keyof Value & string}`
    : never

/** The name of a field. A field in a group has the group's name first, as in `recall.contact`. */
export type FieldOf<Fields> = {
  [Name in keyof Fields & string]: Name | WithinGroup<Name, Fields[Name]>
}[keyof Fields & string]

/** Why a form wasn't saved. The named fields get a red border until they are changed. */
export interface Refusal<Fields> {
  readonly text: string
  readonly fields: readonly FieldOf<Fields>[]
}

export interface Saving {
  /** Whether the same person is still signed in. Check it between two requests. */
  readonly isSame: () => boolean
  /** Disables the fields. Call it when the fields are saved, but another request may still fail. */
  readonly lock: () => void
}

export interface FormDeps<Fields> {
  /** Validates and saves the fields. Resolves to null on success, otherwise to the reason. */
  readonly save: (fields: Fields, saving: Saving) => Promise<string | Refusal<Fields> | null>
  /** Called after a successful save, even of a closed form, for example to reload the list. */
  readonly done?: (fields: Fields) => void
  readonly toast?: Pick<ShowToast, 'error' | 'closeError'>
  readonly who?: () => unknown
}

/** The number of forms created so far, from which each form gets its `key`. */
let formCount = 0

/** The fields as a string, for comparison. Cleared controls set null or undefined, not ''. */
const serialize = (fields: object) => JSON.stringify(fields, (_, value: unknown) => value ?? '')

function valueAt(fields: object, name: string): unknown {
  const [, group = name, key] = /^(.+?)\.(.+)$/.exec(name) ?? []
  const value: unknown = Reflect.get(fields, group)
  return key === undefined ? value : obj(value)?.[key]
}

/**
 * The state of a form that `form_dialog` shows: its fields, and whether it is being saved. Create a
 * new one each time the form is opened: a late response then can't close the next form.
 *
 *     const form = shallowRef<Form<{ title: string }>>()
 *     const open = () => (form.value = createForm({ title: '' }, { save, done: reload }))
 *
 *     <form_dialog v-if="form" :form="form" title="新建计划" yes="保存">
 *       <el-form-item label="计划标题" required :error="form.refusalOf('title')">
 *         <el-input v-model="form.fields.title" />
 */
export function createForm<Fields extends object>(start: Fields, deps: FormDeps<Fields>) {
  const messages = deps.toast ?? toast
  const fields = reactive(start) as Fields
  const state = shallowReactive({
    open: true,
    busy: false,
    locked: false,
    problem: '',
    /** The form was closed while it was being saved, and the saving failed. */
    hasFailedLater: false,
  })
  /** The refused fields, each with the value that was refused. */
  const refused = shallowRef<ReadonlyMap<string, unknown>>(new Map())
  let initial = serialize(fields)
  const lock = () => void (state.locked = true)
  let title = ''
  /** The text of the toast about the last failure; empty if there was none. */
  let reported = ''
  let component: 'none' | 'rendered' | 'removed' = 'none'
  let isSame = () => true
  const key = (formCount += 1)

  function reopen() {
    Object.assign(state, { open: true, hasFailedLater: false })
    failedForms.delete(key)
  }
  function discard() {
    state.hasFailedLater = false
    failedForms.delete(key)
  }
  /** Shows the error in a toast, as no component can show the form. */
  function reportProblem() {
    reported = [title, state.problem].filter(Boolean).join('：')
    messages.error(reported)
  }

  /**
   * Called by the component that renders the form, with the form's title. Returns a function that
   * the component calls when it stops rendering the form.
   */
  function attach(newTitle: string) {
    title = newTitle
    component = 'rendered'
    return () => {
      component = 'removed'
      // By the next tick, another component such as `pending_forms` may render the form.
      void nextTick(() => {
        if (!state.hasFailedLater || component !== 'removed') return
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
    if (reported) messages.closeError(reported)
    reported = ''
    let result: Awaited<ReturnType<typeof deps.save>>
    try {
      result = await deps.save(fields, { isSame, lock })
    } finally {
      state.busy = false
    }
    if (!isSame()) return
    if (result === null) {
      state.open = false
      deps.done?.(fields)
      return
    }
    const refusal = typeof result === 'string' ? { text: result, fields: [] } : result
    state.problem = refusal.text
    refused.value = new Map(refusal.fields.map((field) => [field, valueAt(fields, field)]))
    // An open form shows the error itself. Users who have closed a form believe that it was saved.
    if (state.open && component !== 'removed') return
    if (component === 'rendered') {
      state.hasFailedLater = true
      // Two forms for new items have the same title, so add what the user has called the item.
      const name = [title, text(valueAt(fields, 'title'))].filter(Boolean).join(' · ')
      failedForms.set(key, { name, problem: refusal.text, reopen, discard })
    } else reportProblem()
  }

  return Object.freeze({
    /** For `:key` in templates. A number, as Vue ignores symbols as keys of slots. */
    key,
    fields,
    state,
    save,
    attach,
    reopen,
    close: () => void (state.open = false),
    /** For a field's `error`: why the field was refused, until its value changes. */
    refusalOf: (field: FieldOf<Fields>) =>
      refused.value.has(field) && refused.value.get(field) === valueAt(fields, field)
        ? state.problem
        : '',
    /** Call it after filling in fields automatically: they then don't count as unsaved input. */
    settle: () => void (initial = serialize(fields)),
    /** Whether closing the form would lose the user's input. */
    isUnsaved: () => !state.locked && serialize(fields) !== initial,
  })
}

export type Form<Fields extends object = object> = ReturnType<typeof createForm<Fields>>
