import { PictureMaker } from './pictureMaker'
import { serveProcess } from './process'

serveProcess(new PictureMaker())
