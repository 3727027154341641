import 'element-plus/dist/index.css'
import './theme.css'
import { ignoreHeldEnter } from './common/input/ignoreHeldEnter'
import { ignoreStrayClicks } from './common/input/ignoreStrayClicks'
import { ignoreWordEscape } from './common/input/ignoreWordEscape'
import { guardAgainstScans } from './common/input/scannerGuard'
import { selectFigures } from './common/input/selectFigures'
import { takeFoundOption } from './common/input/takeFoundOption'
import { takeTypedText } from './common/input/takeTypedText'
import { takeWholePeriod } from './common/input/takeWholePeriod'
import { bootstrapApplication } from './core/bootstrapApplication'
import { bindWindowControls } from './core/windowControls'

bindWindowControls()
ignoreStrayClicks()
ignoreHeldEnter()
guardAgainstScans()
ignoreWordEscape()
// After ignoreHeldEnter and guardAgainstScans, so that the keys they stop choose nothing.
takeFoundOption()
takeTypedText()
takeWholePeriod()
selectFigures()
void bootstrapApplication()
