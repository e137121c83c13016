import { Component, type ReactNode } from 'react';

/** Leaves out what can't be drawn: one broken record takes nothing else from the screen. */
export class IfDrawable extends Component<{ children: ReactNode }, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override render() {
    return this.state.hasFailed ? null : this.props.children;
  }
}
