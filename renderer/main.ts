import 'element-plus/dist/index.css'
import './theme.css'
import { ignoreHeldEnter } from './common/ignoreHeldEnter'
import { ignoreStrayClicks } from './common/ignoreStrayClicks'
import { ignoreWordEscape } from './common/ignoreWordEscape'
import { guardAgainstScans } from './common/scannerGuard'
import { selectFigures } from './common/selectFigures'
import { bootstrapApplication } from './core/bootstrapApplication'
import { bindWindowControls } from './core/windowControls'

bindWindowControls()
ignoreStrayClicks()
ignoreHeldEnter()
guardAgainstScans()
ignoreWordEscape()
selectFigures()
void bootstrapApplication()
