import { workerData } from 'node:worker_threads'
import { serveThread } from '../platform/remote'
import { DownloadsThread } from './DownloadsThread'

await serveThread(new DownloadsThread(workerData as string))
