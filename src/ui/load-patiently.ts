const secondsBetweenTries = [1, 2, 4, 8];

/** Loads a part of the application, and tries again when the connection fails for a moment. */
export async function loadPatiently<T>(load: () => Promise<T>): Promise<T> {
  for (const seconds of secondsBetweenTries) {
    try {
      return await load();
    } catch (error) {
      console.warn(error);
      await new Promise(resolve => setTimeout(resolve, seconds * 1000));
    }
  }
  return load();
}
