/** How much a report on a task may hold, in characters, and how far back its day may lie. */
export const REPORT_NOTE_MAX = 500
export const REPORT_EVIDENCE_MAX = 1000
export const REPORT_BACK_DAYS = 30
