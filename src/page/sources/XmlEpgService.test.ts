import { expect, test } from 'vitest'
import { newProvider, newStreamItem } from '../../core/catalog'
import type { EpgProgramme, GuideApi } from '../../device/api'
import { XmlEpgService } from './XmlEpgService'

const account = (id: number, server: string | null) => ({
  ...newProvider({
    isM3u: false,
    name: `Cuenta ${id}`,
    xtreamBaseUrl: server,
    xtreamUser: 'eva',
    xtreamPassword: 'faro',
  }),
  id,
})
const playlist = { ...newProvider({ isM3u: true, name: 'Lista', m3uUrl: 'http://a/list.m3u' }), id: 1 }
const providers = [
  playlist,
  account(2, ' '),
  account(3, 'tv.example:8080/c/'),
  account(4, 'http://otra.example'),
]

const programme = (title: string): EpgProgramme => ({ title, start: 0, stop: 1 })
const now = (title: string) => ({ ...programme(title), nextTitle: null })

function guideOf(answers: Partial<GuideApi>) {
  const asked: unknown[][] = []
  const note =
    <Answer>(answer: Answer) =>
    async (...question: unknown[]) => {
      asked.push(question)
      return answer
    }
  const guide: GuideApi = {
    nowOn: note(now('De la cuenta')),
    upcoming: note([programme('De la cuenta')]),
    cloudNowOn: note(null),
    cloudUpcoming: note([programme('De la nube')]),
    ...answers,
  }
  const service = new XmlEpgService(guide)
  service.configureXmltvEpgUrl(providers)
  return { asked, service }
}

const span = { spanMs: 1, limit: 8 }
const channel = newStreamItem({
  name: 'La 1',
  url: 'http://a/1',
  categoryName: 'TV',
  additionalInfoJson: '{"tvg_id":" la1.es "}',
})

test('uses the guide of the current list, and keeps its password on the device', async () => {
  const { asked, service } = guideOf({})
  await service.currentXmltvProgramme({ name: 'La 1' })
  expect(asked).toEqual([
    ['http://tv.example:8080/xmltv.php?username=@3:user&password=@3:password', { name: 'La 1' }],
  ])
  const ofAccount = {
    ...playlist,
    isActive: true,
    m3uUrl: 'http://b:80/get.php?username=@1:user&password=@1:password&type=m3u_plus',
  }
  service.configureXmltvEpgUrl([...providers, ofAccount])
  await service.currentXmltvProgramme({ name: 'La 1' })
  service.configureXmltvEpgUrl(providers.map(provider => ({ ...provider, isActive: provider.id === 4 })))
  await service.currentXmltvProgramme({ name: 'La 1' })
  expect(asked.slice(1).map(([address]) => address)).toEqual([
    'http://b:80/xmltv.php?username=@1:user&password=@1:password&type=m3u_plus',
    'http://otra.example/xmltv.php?username=@4:user&password=@4:password',
  ])
  service.configureXmltvEpgUrl([playlist])
  expect(await service.currentXmltvProgramme({ name: 'La 1' })).toBeNull()
})

test('prefers the cloud guide, and fills its gaps from the account’s guide', async () => {
  const { service } = guideOf({})
  expect(await service.channelEpg(channel, span)).toEqual({
    now: now('De la cuenta'),
    programmes: [programme('De la nube')],
  })
  expect(await service.channelEpg({ ...channel, additionalInfoJson: null }, span)).toMatchObject({
    programmes: [programme('De la cuenta')],
  })
  // The player shows the same programme as the guide beside the channels.
  const { service: both } = guideOf({ cloudNowOn: async () => now('De la nube') })
  expect(await both.programmeOn(channel)).toEqual((await both.channelEpg(channel, span)).now)
  expect(await both.programmeOn(channel)).toEqual(now('De la nube'))
})

test('returns nothing if no guide can be reached', async () => {
  const gone = async () => Promise.reject(new Error('gone'))
  const { service } = guideOf({ nowOn: gone, upcoming: gone, cloudNowOn: gone, cloudUpcoming: gone })
  expect(await service.channelEpg(channel, span)).toEqual({ now: null, programmes: [] })
})
