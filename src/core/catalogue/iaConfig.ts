/** The one record of the AI assistant. */
export interface IaConfig {
  /** Lies in the secure store, never in the database. */
  userApiKey: string | null
}
