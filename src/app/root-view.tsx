/*
 * Turns client state into the subscriptions that the present reader and page need, and shows the
 * page once their data are here. The state is read during render, and whether everything is ready
 * decides between a loading screen and the page or a refusal. The reader and path of the last
 * complete data are remembered, so that a later reload on the same page only adds a layer. An
 * outdated phone app replaces all of this with one screen.
 */
import '#ui/template-styles.ts';
import { observer } from 'mobx-react-lite';
import { type ComponentType, Fragment, type ReactNode, useEffect, useState } from 'react';
import { applyText } from '#core/colour-classes.ts';
import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { Groups } from '#model/places/groups.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { AccessDenied } from '#ui/access-denied.tsx';
import { activeTeam, dataLoaded, gameTypeFilter, groupsLimit, maxDays, selectedAdminGroup } from '#ui/client-state.ts';
import { ConnectionError } from '#ui/connection-error.tsx';
import { theme } from '#ui/current-theme.ts';
import { setLanguageByRole } from '#ui/interface-language.ts';
import { CentredLoading } from '#ui/layouts.tsx';
import { Loading } from '#ui/loading.tsx';
import { currentPage } from '#ui/navigation.ts';
import { isAdmin } from '#ui/rights.ts';
import { AdminNotifications } from '#ui/shown-notices.tsx';
import { wantedSubscriptions } from './role-subscriptions.ts';
import { watchForUpdate } from './update-check.ts';

/**
 * Called while RootView renders, so the observable values read here are tracked by that component.
 */
const presentSubscriptions = () =>
  wantedSubscriptions({
    user: pageClient().user,
    page: currentPage(),
    selectedAdminGroup: clientState.get(selectedAdminGroup),
    gameTypeFilter: clientState.get(gameTypeFilter),
    groupsLimit: clientState.get(groupsLimit),
    maxDays: clientState.get(maxDays),
    activeTeam: clientState.get(activeTeam),
    findGroup: which => Groups.live.findOne(which),
  });

/** Takes the place of everything: there is no way on but the new build. */
const UpdateRequired = observer(() => {
  const look = theme();
  return (
    <div className="status-screen">
      <div className="trovel-line" />
      <main className={`${look?.background ?? ''} ${applyText(look?.text)}`}>
        <div id="gameLogoLogin" />
        <h2>{i18n.__('update_required_caption')}</h2>
        <p>{i18n.__('update_required_description')}</p>
      </main>
    </div>
  );
});

interface RootViewProps {
  /** The frame around the pages: it shows once their reader is known, and stays while they change. */
  layout?: ComponentType<{ children: ReactNode }>;
  children: ReactNode;
}

/** Frames every page outside the newer player interface, and holds the data on which the pages of a role rely. */
export const RootView = observer(({ layout, children }: RootViewProps) => {
  const client = pageClient();
  // Follows each answer of the server; a check that fails leaves the last one standing.
  const [updateRequired, setUpdateRequired] = useState(false);
  const isReady = useSubscriptions(presentSubscriptions());
  // Data that change under an open page, by a filter for example, don't take it away: a layer shows that they come.
  const [shown, setShown] = useState<{ userId: string | null; path: string }>();
  const { userId } = client;
  const { path } = currentPage();
  // Before the first complete data `shown` is undefined, which equals neither an id nor the null
  // of a signed-out visitor.
  const isSameReader = shown?.userId === userId;
  const isSamePage = isSameReader && shown.path === path;
  // Set during render, so React renders again at once; the check on isSamePage ends that after one
  // round. On the way from "/a" to "/b" with data missing, `shown` still holds "/a": a layout
  // stays with a loading screen inside it, and without a layout the loading screen takes the whole
  // place.
  if (isReady && !isSamePage) setShown({ userId, path });
  // The id is known while a login resumes, but the user's record isn't here yet.
  const isResuming = client.userId !== null && !client.user && client.loggingIn;

  useEffect(() => {
    return watchForUpdate(client, setUpdateRequired);
  }, [client]);
  // The cleanup also runs when the component goes, so that dataLoaded doesn't stay true without
  // it.
  useEffect(() => {
    clientState.set(dataLoaded, isReady);
    if (isReady) void setLanguageByRole();
    return () => clientState.set(dataLoaded, false);
  }, [isReady]);

  // The early returns stand below the hooks, as React needs the same hooks in every render.
  if (updateRequired) return <UpdateRequired />;
  if (isResuming || !(isReady || (layout ? isSameReader : isSamePage))) return <CentredLoading />;
  const isForbidden = globals.ADMIN_PAGES.includes(currentPage().name) && !isAdmin();
  const Layout = layout ?? Fragment;
  return (
    <>
      <ConnectionError />
      {!isReady && isSamePage && (
        <div id="loading" className="data-coming">
          <Loading color="orange-stroke stroke-lighten-1" />
        </div>
      )}
      {isForbidden ? <AccessDenied /> : <Layout>{isReady || isSamePage ? children : <CentredLoading />}</Layout>}
      <AdminNotifications />
    </>
  );
});
