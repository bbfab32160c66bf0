/*
 * Passes the database code's messages to the program's debug log.
 */
import { log as programLog } from '../../core/log'
export function log(text: string) {
  programLog.debug(`[Database] ${text}`)
}
