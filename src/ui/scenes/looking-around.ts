import { directionOf, type Facing, halfTurn } from './facing.ts';

const highest = 85;

/** Where somebody looks in a picture of all directions, in degrees. The middle of the picture is ahead. */
export class LookingAround {
  yaw = 0;
  pitch = 0;
  #heading: number | undefined;
  /** Degrees that the finger has added to the phone's own height. */
  #lift = 0;
  #height = 0;

  /** Turning and tilting the phone move the view; rolling it doesn't. */
  turnPhone(facing: Facing): void {
    const { heading, height } = directionOf(facing);
    if (this.#heading !== undefined) this.yaw = halfTurn(this.yaw + heading - this.#heading);
    this.#heading = heading;
    this.#height = height;
    this.#look();
  }

  drag(right: number, up: number): void {
    this.yaw = halfTurn(this.yaw + right);
    this.#lift = Math.max(-highest, Math.min(highest, this.#height + this.#lift + up)) - this.#height;
    this.#look();
  }

  #look(): void {
    this.pitch = Math.max(-highest, Math.min(highest, this.#height + this.#lift));
  }
}
