// npm start: installs what is missing, builds what is out of date, runs the player.
import { runPlayer } from './runPlayer.mjs'

await runPlayer('npm start', ['device', 'page'])
