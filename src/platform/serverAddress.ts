let origin = ''

/** In a browser the server is where the client came from; elsewhere it has to be said. */
export function useServerAt(url: string) {
  origin = url
}

export const serverAddress = (path: string) => `${origin}/${path}`
