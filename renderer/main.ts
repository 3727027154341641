import 'element-plus/dist/index.css'
import './theme.css'
import { ignoreStrayClicks } from './common/ignoreStrayClicks'
import { bootstrapApplication } from './core/bootstrapApplication'

ignoreStrayClicks()
void bootstrapApplication()
