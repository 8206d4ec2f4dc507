/** The statuses in which a plan reminder can still be snoozed. */
const CAN_SNOOZE = ['pending', 'sent']
/** The statuses in which a plan reminder can still be marked as handled (已处理). */
const CAN_RESPOND = [...CAN_SNOOZE, 'escalated']

export const reminderCanSnooze = (status: string) => CAN_SNOOZE.includes(status)
export const reminderCanRespond = (status: string) => CAN_RESPOND.includes(status)
