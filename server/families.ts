/** Everybody who answers something. A new family is a new file and its line here. */
export { routes as auth } from './auth'
export { routes as captcha } from './captcha'
export { routes as config } from './config'
export { routes as profile } from './profile'
export { routes as upload } from './upload'
export { routes as version } from './version'
