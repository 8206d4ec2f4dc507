import { defineAsyncComponent } from 'vue'
import type { Component } from 'vue'
import { own } from '../../../../core/readers'
import { PAGE_PREFIX } from './catalog'

/** A screen is loaded when it is first shown, and kept. */
const screen = (load: Parameters<typeof defineAsyncComponent>[0]): Component =>
  defineAsyncComponent(load)

/** The screens by the module names of the catalog. To add one: a line here. */
const PAGES: Readonly<Record<string, Component>> = Object.freeze({
  'messages/OA-04-1': screen(() => import('../pages/messages/received.vue')),
  'settings/OA-11-1': screen(() => import('../pages/settings/preferences_page.vue')),
})

export const placeholderPage = screen(() => import('../pages/placeholder/placeholder_page.vue'))

/** The screen of a catalog entry's `file`; null while there is none. */
export const pageOf = (file: string): Component | null =>
  own(PAGES, file.slice(PAGE_PREFIX.length)) ?? null
