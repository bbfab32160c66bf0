import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'

const page = `<!doctype html>
<html lang="es">
<meta charset="utf-8">
<meta name="color-scheme" content="dark">
<title>Telvane Quor</title>
<body style="background:#0a0a0a;color:#fff;font:16px/1.45 system-ui;text-align:center;padding-top:30vh">
<p>Ya puedes volver al reproductor y cerrar esta ventana.<br>You can close this window and return to the player.</p>
<script>window.close()</script>`

/**
 * Opens a local port to which a website redirects the browser with its answer. Ignores answers with another `state`.
 */
export async function openRedirect(state: string) {
  let receive = (_: URLSearchParams) => {}
  const answer = new Promise<URLSearchParams>(resolve => {
    receive = resolve
  })
  const server = createServer((request, response) => {
    const searchParams = new URLSearchParams(request.url?.split('?')[1])
    if (searchParams.get('state') !== state) return void response.writeHead(404).end()
    response.writeHead(200, { 'content-type': 'text/html; charset=utf-8', connection: 'close' })
    // Send the page first: once the caller has the parameters, it may close the port.
    response.end(page, () => receive(searchParams))
  })
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  return { address: `http://127.0.0.1:${port}/`, answer, close: () => server.close() }
}
