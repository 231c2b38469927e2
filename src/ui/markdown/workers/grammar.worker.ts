import { parseMarkdown } from '../grammar'
import { serveJobs } from './protocol'

serveJobs(parseMarkdown)
