import { serveThread } from '../platform/remote'
import { StreamsThread } from './StreamsThread'

await serveThread(new StreamsThread())
