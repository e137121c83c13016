import './content-box.css';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useRef } from 'react';
import type { RouteName } from '#core/routes.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { currentPage } from '#ui/navigation.ts';
import { FadeIn } from '../ui/fade-in.tsx';
import { useTheme } from '../ui/theme.ts';

type Placement = 'upper' | 'lower';

/** The form of a box with a page: the whole screen, a sheet at its foot, or the whole screen to see through. */
type Form = 'page' | 'sheet' | 'clear';

/** The box in which a route shows its page. Other routes show the map alone. */
const pageBoxes: Partial<Record<RouteName, readonly [Placement, Form]>> = {
  'play.settings_new': ['upper', 'page'],
  'play.ranking_new': ['upper', 'page'],
  'play.timers_new': ['upper', 'page'],
  'play.properties_new': ['upper', 'page'],
  'play.triggers': ['lower', 'page'],
  'play.assignments_new': ['lower', 'page'],
  'play.assignments_new.item_new': ['lower', 'page'],
  'play.inbox_new': ['lower', 'page'],
  'play.camera_select_new': ['lower', 'sheet'],
  'play.qr_scanner_new': ['lower', 'clear'],
};

const classes: Record<Form, string> = {
  page: 'big',
  sheet: 'cameraBox big round',
  clear: 'qrBox big round',
};

/** Whether the page leaves the map and its controls in sight. Observed. */
export function isMapInSight(): boolean {
  const [, form] = pageBoxes[currentPage().name as RouteName] ?? [];
  return !form || form === 'sheet';
}

/** Which box holds the page of the route; neither while the map is all that shows. Observed. */
export const openBox = (): Placement | undefined => pageBoxes[currentPage().name as RouteName]?.[0];

interface ContentBoxProps {
  placement: Placement;
  /** The page of the route. */
  page: ReactNode;
  /** There is little in the bubble: it is a small one. */
  isSmall?: boolean;
  /** The content of the bubble. */
  children?: ReactNode;
}

/** One of the two boxes over the map: a bubble in its corner, until it holds a page. */
export const ContentBox = observer(({ placement, page, isSmall, children }: ContentBoxProps) => {
  const theme = useTheme();
  const { name, path, query } = currentPage();
  const self = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each page begins at its top.
  useEffect(() => {
    self.current?.scrollTo(0, 0);
  }, [path]);
  const [box, form] = pageBoxes[name as RouteName] ?? [];
  const look = `contentBox ${placement} ${query.skipAnimation === 'true' ? 'skipanimate' : ''}`;
  if (!form || box !== placement) {
    return (
      <FadeIn
        ref={self}
        id={placement}
        className={`${look} round ${isSmall ? 'empty' : ''}`}
        style={themeProvider.background(theme)}
        inert={!isMapInSight()}
      >
        <div className="inBubble">{children}</div>
      </FadeIn>
    );
  }
  return (
    <FadeIn
      ref={self}
      id={placement}
      className={`${look} ${classes[form]}`}
      style={form === 'clear' ? undefined : themeProvider.background(theme)}
    >
      {page}
    </FadeIn>
  );
});
