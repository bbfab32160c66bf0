import type { Service } from './server'

/** The player page of a video site: `/trailers/KEY`. Clicking the page ends the video. */
export const trailerService: Service = ({ path }) => ({
  headers: { 'content-type': 'text/html; charset=utf-8' },
  body: `<!doctype html>
<body style="margin: 0; display: grid; place-items: center; height: 100vh; background: #223; color: #fff">
<p>${path[1]?.replace(/\W/g, '')}</p>
<script>
  onmessage = ({ data, source, origin }) => {
    if (JSON.parse(data).event !== 'listening') return
    const tell = playerState => source.postMessage(JSON.stringify({ event: 'infoDelivery', info: { playerState } }), origin)
    tell(1)
    onclick = () => tell(0)
  }
</script>`,
})
