import { observable } from 'mobx';

/** How much waits for the game leader: the window's title tells it, because the console often stands behind others. */
export const thingsWaiting = observable.box(0);
