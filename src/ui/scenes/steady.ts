/** Turns a second below which a movement counts as trembling. */
const slowest = 1.2;
/** How soon a movement is followed, by its speed in pixels a second. */
const eagerness = 0.02;
const speedCut = 2;

const share = (turnsASecond: number, seconds: number) => {
  const way = 2 * Math.PI * turnsASecond * seconds;
  return way / (way + 1);
};

/** Takes the trembling out of places on the screen, and follows real movements without delay. */
export class Steady {
  #last: { time: number; values: readonly number[]; speeds: readonly number[] } | undefined;

  /** `time` in milliseconds. */
  next(values: readonly number[], time: number): readonly number[] {
    const last = this.#last;
    const seconds = last && (time - last.time) / 1000;
    if (!last || !seconds || seconds > 0.5) {
      this.#last = { time, values, speeds: values.map(() => 0) };
      return values;
    }
    const speeds = values.map((value, i) => {
      const before = last.speeds[i] ?? 0;
      return before + share(speedCut, seconds) * ((value - (last.values[i] ?? value)) / seconds - before);
    });
    // The corners of a picture move together: each alone would bend it.
    const speed = Math.max(...speeds.map(Math.abs));
    const part = share(slowest + eagerness * speed, seconds);
    const steady = values.map((value, i) => {
      const before = last.values[i] ?? value;
      return before + part * (value - before);
    });
    this.#last = { time, values: steady, speeds };
    return steady;
  }

  forget(): void {
    this.#last = undefined;
  }
}
