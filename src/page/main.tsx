import { createRoot } from 'react-dom/client'
import './app/theme/theme.css'

createRoot(document.getElementById('root')!).render(<p>Telvane Quor</p>)
