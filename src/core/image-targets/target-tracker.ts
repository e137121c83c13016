import { findTarget, type KnownFeatures, knownFeatures } from './find-target.ts';
import { followTarget } from './follow-target.ts';
import type { Grey } from './grey.ts';
import { cornersOf, type Homography, type Point } from './homography.ts';
import type { ImageTarget } from './target.ts';

/** Frames in which a picture has to be found before it counts: one may be a mistake. */
const framesToWarmUp = 1;
/** Frames without the picture before it is lost: a hand may be before the camera, or the phone be shaken. */
const framesToMiss = 20;

/** Follows one picture through the frames of a camera. */
export class TargetTracker {
  readonly #target: ImageTarget;
  readonly #known: KnownFeatures;
  #last: Homography | undefined;
  #shown: Point[] | undefined;
  #seenFrames = 0;
  #missedFrames = 0;

  constructor(target: ImageTarget) {
    this.#target = target;
    this.#known = knownFeatures(target);
  }

  /** The corners of the picture in this frame: clockwise, its upper left one first. */
  see(frame: Grey): Point[] | undefined {
    const { width, height } = this.#target.targetImage;
    this.#last = this.#last && followTarget(this.#target, frame, this.#last);
    if (!this.#last) {
      const found = findTarget(this.#known, height / width, frame);
      this.#last = found && followTarget(this.#target, frame, found);
    }
    if (this.#last) {
      this.#missedFrames = 0;
      this.#seenFrames++;
      if (this.#shown || this.#seenFrames > framesToWarmUp) this.#shown = cornersOf(this.#last, height / width);
    } else {
      this.#seenFrames = 0;
      this.#missedFrames++;
      if (this.#missedFrames > framesToMiss) this.#shown = undefined;
    }
    return this.#shown;
  }
}
