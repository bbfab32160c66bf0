import type { Language } from './server'

// Televisions keep the browser they were sold with, so the layout avoids newer CSS such as `min()`, `inset` and `gap`.
const style = `
  :root { color-scheme: dark; font: 16px/1.45 InterVariable, Inter, system-ui, sans-serif }
  body { margin: 0; min-height: 100vh; display: grid; place-items: center; background: #0a0a0a; color: #fff }
  main { box-sizing: border-box; width: 100%; max-width: 420px; padding: 28px 24px }
  h1 { margin: 0 0 4px; font-size: 13px; letter-spacing: .3em; color: #d8b968 }
  h2 { margin: 0 0 12px; font-size: 22px }
  p { color: rgba(255, 255, 255, 0.7) }
  p[role=alert] { color: #ef9a9a }
  label { display: block; margin: 16px 0 6px; font-size: 13px; color: rgba(255, 255, 255, 0.7) }
  input:not([type=radio]) { box-sizing: border-box; width: 100%; padding: 13px 14px; border: 1px solid rgba(255, 255, 255, 0.12);
    border-radius: 12px; background: rgba(255, 255, 255, 0.08); color: inherit; font: inherit }
  :is(input, button, a):focus-visible { outline: 2px solid #f5f0e6 }
  a, button { box-sizing: border-box; display: block; width: 100%; margin-top: 24px; padding: 13px; border: 0; border-radius: 12px; cursor: pointer;
    background: linear-gradient(135deg, #ffefc4, #d8b968, #a88432); color: #1a1508; font: inherit; font-weight: 700;
    text-align: center; text-decoration: none }
`

/** Returns the HTML of a page with this content, in which user input must have been `escaped`. */
export function framed(language: Language, title: string, content: string, head = ''): string {
  return `<!doctype html>
<html lang="${language}">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title} · Telvane Quor</title>
<style>${style}</style>
${head}
<main><h1>TELVANE</h1><h2>${title}</h2>${content}</main>
</html>`
}

export function escaped(text: string): string {
  return text.replace(/[&<>"']/g, sign => `&#${sign.charCodeAt(0)};`)
}
