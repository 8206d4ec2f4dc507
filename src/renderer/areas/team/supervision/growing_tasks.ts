/** Task lists that load page by page while their first rows are already shown. */
import type { LoadContext } from '../../../base/model_kit/load'
import { readPages } from '../../../base/model_kit/pages'
import type { Page } from '../../../base/model_kit/pages'
import type { Params } from '../../../base/requests/api'
import type { TodoApi } from '../../tasks/shared/todo_api'
import { failureTextOf } from './team_texts'

const PAGE_SIZE = 200

/**
 * Loads all pages one after another. If a page fails, the pages before it are kept; a reload keeps
 * the previous list instead.
 */
export const growingTasks = <P extends Page>(
  todos: Pick<TodoApi, 'list'>,
  params: Params,
  read: (data: unknown, cursor: P['next']) => P | null,
  reading: LoadContext,
) =>
  readPages<P>({
    reading,
    read,
    rest: 'growing',
    keepParts: reading.previous === null || reading.more,
    failureText: failureTextOf,
    ask: (cursor) => todos.list({ ...params, limit: PAGE_SIZE, cursor }),
  })

interface Growing {
  readonly text: string
  readonly data: Pick<Page, 'next'> | null
}

/** Whether a failed page has cut the list off, so that rows are missing. */
export const isCut = ({ text, data }: Growing) => text !== '' && data !== null && data.next !== null
