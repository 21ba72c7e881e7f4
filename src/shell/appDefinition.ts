/** What the application is to the platform that it runs on. Start page, error page and navigation go by it. */

export const environmentKey = '28ae94cc-69e4-465d-8560-4c35b6f2a825'
export const environmentName = 'Production QEB TARVO'
export const applicationKey = '640694f9-d27d-4652-a8b8-b92a10ad2754'
export const applicationName = 'TARVO Mobile'
/** The module that holds those who can log in. */
export const userProviderName = 'Users'
export const debugEnabled = false
export const homeModuleName = 'TARVO'
export const homeModuleKey = '833c4778-6f40-4299-a7ca-f0c7a0c1ed4f'
export const homeModuleControllerName = 'TARVO.controller'
export const homeModuleLanguageResourcesName = 'TARVO.languageResources'
export const defaultTransition = 'SlideFromLeft'
export const errorPageConfig = { showExceptionStack: false }
