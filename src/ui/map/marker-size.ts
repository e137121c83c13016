/** Width and height of a picture whose longer side has a limit; `aspect` is its height by its width. */
export const sizeOfMarker = (aspect: number, limit: number): { width: number; height: number } =>
  aspect <= 1 ? { width: limit, height: limit * aspect } : { width: limit / aspect, height: limit };
