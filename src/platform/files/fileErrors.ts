/** The client's own: a path that names nothing below a storage. */
export const NO_PATH = 'NoPathError'

/** What the browser calls a file error, and its text; the code is the position, from 1 on. */
const FILE_ERRORS = [
  ['NotFoundError', 'Not Found'],
  ['SecurityError', 'Security Error'],
  ['AbortError', 'Action Aborted'],
  ['NotReadableError', 'Not Readable'],
  ['EncodingError', 'Encoding Error'],
  ['NoModificationAllowedError', 'No Modification Allowed'],
  ['InvalidStateError', 'Invalid State'],
  ['SyntaxError', 'Sintax Error'],
  ['InvalidModificationError', 'Invalid Modification'],
  ['QuotaExceededError', 'Quota Exceeded'],
  ['TypeMismatchError', 'Type Mismatch'],
  [NO_PATH, 'No Path Exists'],
]

export interface FileError {
  readonly ErrorCode: string
  readonly ErrorMessage: string
}

/** Undefined for a failure that is not the file system's. */
export function fileErrorOf(error: unknown): FileError | undefined {
  if (!(error instanceof DOMException)) return undefined
  const index = FILE_ERRORS.findIndex(([name]) => error.name === name)
  const position = index < 0 ? FILE_ERRORS.length : index
  return { ErrorCode: `${position + 1}`, ErrorMessage: FILE_ERRORS[position]?.[1] ?? 'Unmapped error' }
}
