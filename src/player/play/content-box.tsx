import './content-box.css';
import type { ReactNode } from 'react';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { FadeIn } from '../ui/fade-in.tsx';
import { useTheme } from '../ui/theme.ts';

export type Placement = 'upper' | 'lower';

/** A bubble that peeks in at its corner; a page that covers the screen; a sheet at its foot; a page that one sees through. */
type Form = 'bubble' | 'page' | 'sheet' | 'clear';

/** The box in which each route shows its page, and the form that this gives the box. Others show no page. */
const pageBoxes: [route: string, placement: Placement, form: Form][] = [
  ['play.settings_new', 'upper', 'page'],
  ['play.ranking_new', 'upper', 'page'],
  ['play.timers_new', 'upper', 'page'],
  ['play.properties_new', 'upper', 'page'],
  ['play.triggers', 'lower', 'page'],
  ['play.assignments_new', 'lower', 'page'],
  ['play.assignments_new.item_new', 'lower', 'page'],
  ['play.inbox_new', 'lower', 'page'],
  ['play.camera_select_new', 'lower', 'sheet'],
  ['play.qr_scanner_new', 'lower', 'clear'],
];

export const formOf = (route: string, box: Placement): Form =>
  pageBoxes.find(([name, placement]) => name === route && placement === box)?.[2] ?? 'bubble';

const classes: Record<Form, string> = {
  bubble: 'round',
  page: 'big',
  sheet: 'cameraBox big round',
  clear: 'qrBox big round',
};

interface ContentBoxProps {
  placement: Placement;
  route: string;
  /** The page of the route. */
  page: ReactNode;
  /** There is little to show in the bubble: it is a small one. */
  isSmall?: boolean;
  /** Takes its new size and place at once. */
  isStill?: boolean;
  /** What lies in the bubble. */
  children?: ReactNode;
}

/** One of the two boxes over the map: a bubble in its corner, until it holds a page. */
export function ContentBox({ placement, route, page, isSmall, isStill, children }: ContentBoxProps) {
  const theme = useTheme();
  const form = formOf(route, placement);
  const more = `${isSmall && form === 'bubble' ? 'empty' : ''} ${isStill ? 'skipanimate' : ''}`;
  return (
    <FadeIn
      id={placement}
      className={`contentBox ${placement} ${classes[form]} ${more}`}
      style={form === 'clear' ? undefined : themeProvider.background(theme)}
    >
      {form === 'bubble' ? <div className="inBubble">{children}</div> : page}
    </FadeIn>
  );
}
