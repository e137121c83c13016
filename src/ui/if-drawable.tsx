import './if-drawable.css';
import { observer } from 'mobx-react-lite';
import { Children, Component, type ReactNode } from 'react';
import { i18n } from '#core/i18n/i18n.ts';

interface IfDrawableProps {
  /** Takes the place of content that can't be drawn. */
  instead?: ReactNode;
  children: ReactNode;
}

/** Leaves out content that can't be drawn: one broken record takes nothing else from the screen. */
export class IfDrawable extends Component<IfDrawableProps, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  /** New content gets another chance. */
  override componentDidUpdate({ children }: IfDrawableProps) {
    if (this.state.hasFailed && children !== this.props.children) this.setState({ hasFailed: false });
  }

  override render() {
    return this.state.hasFailed ? this.props.instead : this.props.children;
  }
}

const apart = (children: ReactNode, wrap: (child: ReactNode) => ReactNode) =>
  Children.map(children, child => child && wrap(child));

/** Draws each row of a list, or marker on a map, by itself: a broken one takes only itself away. */
export const EachIfDrawable = observer(({ children }: { children: ReactNode }) =>
  apart(children, child => <IfDrawable>{child}</IfDrawable>),
);

/** Draws each part of a page by itself: where one fails, its reader is told, and the others stay. */
export const PageParts = observer(({ children }: { children: ReactNode }) =>
  apart(children, child => (
    <IfDrawable instead={<p className="failedPart">{i18n.__('page_part_failed_text')}</p>}>{child}</IfDrawable>
  )),
);
