import { observable } from 'mobx';

/**
 * Answers and messages that wait for the game leader, for the window's title: the console often stands behind others.
 */
export const thingsWaiting = observable.box(0);
