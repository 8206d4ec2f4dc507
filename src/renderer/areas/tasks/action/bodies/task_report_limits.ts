/**
 * Limits for reports: the length of note and evidence in characters, and how many days ago the work
 * may have been done.
 */
export const REPORT_NOTE_MAX = 500
export const REPORT_EVIDENCE_MAX = 1000
export const REPORT_BACK_DAYS = 30
