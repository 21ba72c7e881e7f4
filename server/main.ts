import { fileURLToPath } from 'node:url'
import { startServer } from './app'

const { url } = await startServer({
  port: Number(process.env.PORT ?? 8080),
  clientFolder: fileURLToPath(new URL('../dist', import.meta.url)),
  controls: process.env.TRAINING_CONTROLS === '1',
  // Quoted, so that a phone's text can neither forge lines nor steer the terminal.
  onLog: ({ user, module, text }) => console.log(`user ${user} ${JSON.stringify(module)}: ${JSON.stringify(text)}`),
})
console.log(`TARVO Mobile is at ${url}/TARVO/`)
