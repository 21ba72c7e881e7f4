import { vi } from 'vitest'
import { forgetPlaces } from '@/platform/files/places'

/**
 * The browser's private file system, in memory: as much of it as the client uses, with its errors, a disk that can be
 * full, and a browser that can be killed at any change.
 */
export class PhoneStorage {
  root = new Folder(this, '')
  capacity = Number.POSITIVE_INFINITY
  /** How many more changes reach the disk before the browser is killed. */
  changesLeft = Number.POSITIVE_INFINITY
  /** Older browsers cannot rename a file. */
  canMove = true
  private clock = 0
  /** Browsers do not keep what they have counted for files that grew, and take off the whole of one that is deleted. */
  counted = 0

  /** Takes the place of the browser's storage, and is empty again. */
  install(userAgent = '') {
    this.root = new Folder(this, '')
    this.capacity = Number.POSITIVE_INFINITY
    this.canMove = true
    this.counted = 0
    this.restart()
    const storage = Object.create({ getDirectory: async () => this.root })
    vi.stubGlobal('navigator', { onLine: true, userAgent, storage })
  }

  change() {
    if (this.changesLeft-- <= 0) throw new Error('killed')
    this.clock++
  }

  now = () => this.clock

  /** After a kill: what is on the disk stays, what was open is closed. Below zero, the browser counts 4 GB. */
  restart() {
    if (this.counted < 0) this.capacity = 0
    this.changesLeft = Number.POSITIVE_INFINITY
    for (const file of this.root.files()) file.isOpen = false
    forgetPlaces()
  }

  used = () => this.root.files().reduce((sum, file) => sum + file.bytes.length, 0)
  paths = () => this.root.files().map((file) => file.path())
}

/** What a browser may say to have written when only a part found room. Where not even a block does, it throws. */
const NO_ROOM = 4_294_967_288
const BLOCK = 4096

const fail = (name: string) => {
  throw new DOMException(name, name)
}

class Entry {
  constructor(
    readonly disk: PhoneStorage,
    public name: string,
    readonly parent?: Folder,
  ) {}
  path = (): string => (this.parent?.parent ? `${this.parent.path()}/${this.name}` : this.name)
}

class Folder extends Entry {
  readonly kind = 'directory'
  private readonly entries = new Map<string, Folder | StoredFile>()

  files = (): StoredFile[] =>
    [...this.entries.values()].flatMap((entry) => (entry instanceof Folder ? entry.files() : [entry]))

  private get<T extends Folder | StoredFile>(
    Kind: new (...args: [PhoneStorage, string, Folder]) => T,
    name: string,
    create = false,
  ) {
    if (name === '' || name === '.' || name === '..' || name.includes('/')) throw new TypeError('Name is not allowed')
    if (!this.entries.has(name)) {
      if (!create) return fail('NotFoundError')
      this.disk.change()
      this.entries.set(name, new Kind(this.disk, name, this))
    }
    const entry = this.entries.get(name)
    return entry instanceof Kind ? entry : fail('TypeMismatchError')
  }

  getDirectoryHandle = async (name: string, options?: FileSystemGetDirectoryOptions) =>
    this.get(Folder, name, options?.create)

  getFileHandle = async (name: string, options?: FileSystemGetFileOptions) =>
    this.get(StoredFile, name, options?.create)

  async removeEntry(name: string, { recursive = false } = {}) {
    const entry = this.entries.get(name) ?? fail('NotFoundError')
    const files = entry instanceof Folder ? entry.files() : [entry]
    if (files.some((file) => file.isOpen)) fail('NoModificationAllowedError')
    if (entry instanceof Folder && entry.entries.size && !recursive) fail('InvalidModificationError')
    // A browser has to note a deletion, too.
    if (this.disk.used() >= this.disk.capacity) fail('QuotaExceededError')
    this.disk.change()
    this.disk.counted -= files.reduce((sum, file) => sum + file.bytes.length, 0)
    this.entries.delete(name)
  }

  rename(file: StoredFile, name: string) {
    this.disk.change()
    this.entries.delete(file.name)
    file.name = name
    this.entries.set(name, file)
  }

  async *keys() {
    yield* [...this.entries.keys()]
  }

  async *[Symbol.asyncIterator]() {
    yield* [...this.entries]
  }
}

class StoredFile extends Entry {
  readonly kind = 'file'
  bytes = new Uint8Array(0)
  isOpen = false
  private modified = 0

  async getFile() {
    if (!this.disk.root.files().includes(this)) fail('NotFoundError')
    return new File([this.bytes], this.name, { lastModified: this.modified })
  }

  move = async (folder: Folder, name: string) => (this.disk.canMove ? folder.rename(this, name) : fail('TypeError'))

  async createSyncAccessHandle() {
    if (this.isOpen) fail('NoModificationAllowedError')
    this.isOpen = true
    const set = (bytes: Uint8Array<ArrayBuffer>) => {
      this.bytes = bytes
      this.modified = this.disk.now()
    }
    return {
      getSize: () => this.bytes.length,
      read: (target: Uint8Array, { at = 0 } = {}) => {
        const found = this.bytes.subarray(at, at + target.length)
        target.set(found)
        return found.length
      },
      write: (source: Uint8Array, { at = 0 } = {}) => {
        if (this.disk.changesLeft < 0) this.disk.change()
        const room = this.disk.capacity - this.disk.used() + Math.max(0, this.bytes.length - at)
        if (room < Math.min(BLOCK, source.length)) throw new DOMException('No space available', 'QuotaExceededError')
        const written = source.subarray(0, this.disk.changesLeft ? room : source.length / 2)
        const end = at + written.length
        const bytes = end > this.bytes.length ? new Uint8Array(end) : this.bytes
        if (bytes !== this.bytes) bytes.set(this.bytes)
        bytes.set(written, at)
        set(bytes)
        this.disk.change()
        return written.length < source.length ? NO_ROOM : written.length
      },
      truncate: (size: number) => {
        if (size - this.bytes.length > this.disk.capacity - this.disk.used()) fail('QuotaExceededError')
        this.disk.change()
        const bytes = new Uint8Array(size)
        bytes.set(this.bytes.subarray(0, size))
        set(bytes)
      },
      flush: () => {},
      close: () => {
        this.isOpen = false
      },
    }
  }
}
