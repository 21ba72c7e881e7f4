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
]

export interface FileError {
  readonly ErrorCode: string
  readonly ErrorMessage: string
}

/** Undefined for a failure that is not the file system's. */
export function fileErrorOf(error: unknown): FileError | undefined {
  const index = FILE_ERRORS.findIndex(([name]) => error instanceof DOMException && error.name === name)
  return index < 0 ? undefined : { ErrorCode: `${index + 1}`, ErrorMessage: FILE_ERRORS[index]?.[1] ?? '' }
}
