/** Something was requested at the wrong moment, or the answer makes no sense. Its text begins with "Bad state: ". */
export class StateError extends Error {
  override name = 'Bad state'
}
