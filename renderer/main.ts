import 'element-plus/dist/index.css'
import './theme.css'
import { ignoreStrayClicks } from './common/ignoreStrayClicks'
import { guardAgainstScans } from './common/scannerGuard'
import { selectFigures } from './common/selectFigures'
import { bootstrapApplication } from './core/bootstrapApplication'
import { bindWindowControls } from './core/windowControls'

bindWindowControls()
ignoreStrayClicks()
guardAgainstScans()
selectFigures()
void bootstrapApplication()
