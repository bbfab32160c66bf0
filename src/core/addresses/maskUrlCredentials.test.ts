import { expect, test } from 'vitest'
import { maskUrlCredentials } from './maskUrlCredentials'

test.each([
  ['http://h:8080/live/ana/secret/12.ts', 'http://h:8080/live/***/***/12.ts'],
  ['rtsp://ana:secret@h//live/ana/secret/12', 'rtsp://***@h//live/***/***/12'],
  ['http://h/movie/ana/secret', 'http://h/movie/***/***'],
  ['http://h/panel/live/ana/secret/12.ts', 'http://h/panel/live/***/***/12.ts'],
  ['http://h/ana/secret/12', 'http://h/***/***/12'],
  ['http://h/ana/secret/12.mkv?t=1', 'http://h/***/***/12.mkv?t=1'],
  ['Failed to open http://h/ana/secret/12.ts.', 'Failed to open http://h/***/***/12.ts.'],
  ['http://ana:s@cret@h/list.m3u', 'http://***@h/list.m3u'],
  [
    'https://h/get.php?username=ana&password=secret&type=m3u',
    'https://h/get.php?username=***&password=***&type=m3u',
  ],
  ['https://h/v1?KEY=secret#top', 'https://h/v1?KEY=***#top'],
  ['https://h/posters/live/12.jpg?w=300', 'https://h/posters/live/12.jpg?w=300'],
  ['http://h/live/12.m3u8', 'http://h/live/***'],
  [
    'GET "http://h/series/ana/secret/1.mp4" failed, then http://ana:secret@h and /get.php?password=secret',
    'GET "http://h/series/***/***/1.mp4" failed, then http://***@h and /get.php?password=***',
  ],
  ['{"url":"http:\\/\\/h\\/live\\/ana\\/secret\\/1.ts"}', '{"url":"http:\\/\\/h\\/live\\/***\\/***\\/1.ts"}'],
  ['Connection refused', 'Connection refused'],
])('%s', (text, masked) => expect(maskUrlCredentials(text)).toBe(masked))
