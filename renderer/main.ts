import 'element-plus/dist/index.css'
import './theme.css'
import { ignoreHeldEnter } from './common/ignoreHeldEnter'
import { ignoreStrayClicks } from './common/ignoreStrayClicks'
import { ignoreWordEscape } from './common/ignoreWordEscape'
import { keepTabInDialog } from './common/keepTabInDialog'
import { guardAgainstScans } from './common/scannerGuard'
import { selectFigures } from './common/selectFigures'
import { takeFoundOption } from './common/takeFoundOption'
import { takeWholePeriod } from './common/takeWholePeriod'
import { bootstrapApplication } from './core/bootstrapApplication'
import { bindWindowControls } from './core/windowControls'

bindWindowControls()
ignoreStrayClicks()
ignoreHeldEnter()
guardAgainstScans()
ignoreWordEscape()
takeFoundOption()
takeWholePeriod()
keepTabInDialog()
selectFigures()
void bootstrapApplication()
