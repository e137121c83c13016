/*
 * Shows the latest notices in a corner of their own and lets each be opened or closed. The list
 * itself is shared state of the notices module: the components observe it and ask that module to
 * close entries.
 */
import './shown-notices.css';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { AlertCustom } from './alert-custom.tsx';
import { currentPage, goTo } from './navigation.ts';
import { closeNotice, closeReadSuccesses, notices, noticesAtOnce, type ShownNotice, useShortStay } from './notices.ts';

/**
 * Both targets lie within a group's pages, so without an `_id` in the current route the link does
 * nothing. Other links are ignored too.
 */
function open(link: string, linkId: string | undefined): void {
  const { _id } = currentPage().params;
  if (!_id) return;
  if (link === 'open-messages') goTo('play.messages', { _id });
  if (link === 'open-inbox' && linkId) goTo('play.inbox.item', { _id, _eventId: linkId });
}

const Toast = observer(({ notice }: { notice: ShownNotice }) => {
  const { id } = notice;
  useShortStay(notice);
  return (
    <AlertCustom
      notice={notice}
      onOpen={(link, linkId) => {
        closeNotice(id);
        open(link, linkId);
      }}
      onClose={() => closeNotice(id)}
    />
  );
});

/** The notices of all screens outside the newer player interface. */
export const AdminNotifications = observer(() => {
  // Reading the path here makes the component render again when the page changes, which in turn
  // runs the effect.
  const { path } = currentPage();
  // biome-ignore lint/correctness/useExhaustiveDependencies: it happens when the page changes.
  useEffect(() => {
    closeReadSuccesses();
  }, [path]);
  return (
    <div className="notifications">
      {notices.slice(-noticesAtOnce).map(notice => (
        <Toast key={notice.id} notice={notice} />
      ))}
    </div>
  );
});
