import { expect, onTestFinished, test, vi } from 'vitest'
import { proxyNamed } from './proxy'

test.each([
  [{ http_proxy: 'http://10.0.0.1:3128' }, 'http://10.0.0.1:3128/'],
  [{ http_proxy: ' 10.0.0.1:3128 ' }, 'http://10.0.0.1:3128/'],
  [{ http_proxy: 'ana:100%@proxy.example' }, 'http://ana:100%25@proxy.example/'],
  [{ http_proxy: 'socks5h://10.0.0.1:1080' }, 'socks5://10.0.0.1:1080'],
  [{ http_proxy: 'none', HTTP_PROXY: 'squid:3128' }, 'http://squid:3128/'],
  [{ http_proxy: '' }, ''],
  [{ http_proxy: 'none' }, ''],
  [{ HTTP_PROXY: 'http://' }, ''],
  [{ HTTP_PROXY: ':3128' }, ''],
  [{ http_proxy: 'file:///etc/proxy' }, ''],
])('the proxy in %o is "%s"', (variables, proxy) => {
  onTestFinished(() => void vi.unstubAllEnvs())
  for (const name of ['http_proxy', 'HTTP_PROXY']) vi.stubEnv(name, undefined)
  for (const [name, value] of Object.entries(variables)) vi.stubEnv(name, value)
  expect(proxyNamed('http_proxy', 'HTTP_PROXY')).toBe(proxy)
})
