import { execFile, spawn } from 'node:child_process'
import { once } from 'node:events'
import { promisify } from 'node:util'

type Command = [program: string, ...args: string[]]

/** The desktop's clipboard programs, each with the kind of display that it supports. */
const tools: { display: string; read: Command; write: Command }[] = [
  { display: 'WAYLAND_DISPLAY', read: ['wl-paste', '--no-newline', '--type', 'text'], write: ['wl-copy'] },
  {
    display: 'DISPLAY',
    read: ['xclip', '-selection', 'clipboard', '-out'],
    write: ['xclip', '-selection', 'clipboard', '-in'],
  },
  {
    display: 'DISPLAY',
    read: ['xsel', '--clipboard', '--output'],
    write: ['xsel', '--clipboard', '--input'],
  },
]

const limits = { timeout: 2000, maxBuffer: 1_000_000 }

/** The text on the clipboard: "" if it contains no text, undefined if no program can access it. */
export async function readClipboard(): Promise<string | undefined> {
  for (const [program, ...args] of commands('read')) {
    try {
      return (await promisify(execFile)(program, args, limits)).stdout
    } catch (error) {
      // These programs also fail if the clipboard is empty. We only try the next if one isn't installed.
      if ((error as NodeJS.ErrnoException).code !== 'ENOENT') return ''
    }
  }
}

export async function writeClipboard(text: string): Promise<boolean> {
  for (const command of commands('write')) if (await feed(command, text)) return true
  return false
}

function commands(kind: 'read' | 'write') {
  return tools.filter(tool => process.env[tool.display]).map(tool => tool[kind])
}

/**
 * Passes the text to a clipboard program. It leaves a process behind that keeps its output open, so this waits for the
 * program's exit, not for the end of its output.
 */
async function feed([program, ...args]: Command, text: string): Promise<boolean> {
  const tool = spawn(program, args, { stdio: ['pipe', 'ignore', 'ignore'], timeout: limits.timeout })
  tool.stdin.on('error', () => {})
  tool.stdin.end(text)
  return once(tool, 'exit').then(
    ([code]) => code === 0,
    () => false,
  )
}
