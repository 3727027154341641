import 'element-plus/dist/index.css'
import './theme.css'
import { ignoreStrayClicks } from './common/ignoreStrayClicks'
import { guardAgainstScans } from './common/scannerGuard'
import { bootstrapApplication } from './core/bootstrapApplication'
import { bindWindowControls } from './core/windowControls'

bindWindowControls()
ignoreStrayClicks()
guardAgainstScans()
void bootstrapApplication()
