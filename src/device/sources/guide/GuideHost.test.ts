import { RpcTarget } from 'capnweb'
import { expect, onTestFinished, test } from 'vitest'
import { startWorld } from '../../../../test/world'
import type { Accounts } from '../../platform/accounts'
import { temporaryFolder } from '../../platform/temporaryFolder.fixture'
import { GuideHost } from './GuideHost'

test('reads an account’s guide in a thread that fills in user and password itself', async () => {
  const world = await startWorld()
  onTestFinished(() => world.close())
  const { server, user, password } = world.messy.account
  class Known extends RpcTarget {
    async read(providerId: number) {
      return providerId === 7 ? { user, password, servers: [server] } : undefined
    }
  }
  const host = new GuideHost({ temporaryFolder: temporaryFolder() }, new Known() as unknown as Accounts)
  onTestFinished(() => host.stop())
  const address = `${server}/xmltv.php?username=@7:user&password=@7:password`
  expect(await host.guide.nowOn(address, { name: 'NIMBO 24H HD', guideId: 'Nimbo24H.es' })).toMatchObject({
    title: expect.stringMatching(/./),
  })
})
