// Gets ready what tests of a Firebase project need, and prints where it lies. Much of it has to be installed the first
// time, so this is a process of its own: nobody who waits is held up.
import { buildFirebase } from './build.mjs'
import { installOptionalPackages, takeTurn } from './setup.mjs'

const endTurn = await takeTurn('firebase')
const folders = {
  sdk: await installOptionalPackages('firebase', ['firebase']),
  tools: await installOptionalPackages('firebase', ['firebase-tools']),
  libraries: await installOptionalPackages('firebase/functions', ['firebase-admin', 'firebase-functions']),
}
await buildFirebase()
endTurn()
console.log(JSON.stringify(folders))
