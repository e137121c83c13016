import './if-drawable.css';
import { observer } from 'mobx-react-lite';
import { Children, Component, type ReactNode } from 'react';
import { i18n } from '#core/i18n/i18n.ts';

interface IfDrawableProps {
  /** Stands in its place. */
  instead?: ReactNode;
  children: ReactNode;
}

/** Leaves out what can't be drawn: one broken record takes nothing else from the screen. */
export class IfDrawable extends Component<IfDrawableProps, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  /** What is given anew gets another chance. */
  override componentDidUpdate({ children }: IfDrawableProps) {
    if (this.state.hasFailed && children !== this.props.children) this.setState({ hasFailed: false });
  }

  override render() {
    return this.state.hasFailed ? this.props.instead : this.props.children;
  }
}

const apart = (children: ReactNode, wrap: (child: ReactNode) => ReactNode) =>
  Children.map(children, child => child && wrap(child));

/** Rows of a list, markers on a map: each by itself. */
export const EachIfDrawable = observer(({ children }: { children: ReactNode }) =>
  apart(children, child => <IfDrawable>{child}</IfDrawable>),
);

/** Parts of a page: where one fails, its reader is told, and the others stay. */
export const PageParts = observer(({ children }: { children: ReactNode }) =>
  apart(children, child => (
    <IfDrawable instead={<p className="failedPart">{i18n.__('page_part_failed_text')}</p>}>{child}</IfDrawable>
  )),
);
