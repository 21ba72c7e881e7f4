/** Where the unpacked learning packages stand on the phone: a folder for each, with its files in "Content". */
const PACKAGES = 'TARVO/SCORM/'

/** The path below a storage, as files are saved. */
export const packagePath = (name: string) => `${PACKAGES}${name}`
export const packageFolder = (name: string) => `internal/${packagePath(name)}`

/** The name of the package's folder in its address; empty where there is none. */
export const packageNameOf = (directory: string) =>
  directory.includes('SCORM') ? directory.slice(directory.indexOf('SCORM') + 'SCORM'.length).replaceAll('/', '') : ''
