import 'element-plus/dist/index.css'
import './theme.css'
import { bootstrapApplication } from './core/bootstrapApplication'

void bootstrapApplication()
