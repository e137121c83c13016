import './checks-page.css';
import type { LucideIcon } from 'lucide-react';
import Camera from 'lucide-react/icons/camera';
import Lightbulb from 'lucide-react/icons/lightbulb';
import Mail from 'lucide-react/icons/mail';
import Video from 'lucide-react/icons/video';
import { observer } from 'mobx-react-lite';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { applyText, inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import type { ActionKind } from '#model/content/actions.ts';
import { pathTo } from '#ui/navigation.ts';
import { NearScreen } from '#ui/near-screen.tsx';
import { SentPicture } from '#ui/sent-picture.tsx';
import { useConsole } from '../console.ts';
import { ItemCard } from '../ui/item-card.tsx';
import { PageBody } from '../ui/page-body.tsx';
import { mediaAddress, ShareMediaBox } from './answer-media.tsx';
import { CheckLabel } from './check-label.tsx';
import { GameleaderChecksBody } from './check-text.tsx';
import { keyOf, type OpenCheck } from './open-validations.ts';
import { GameleaderChecksInputs } from './verdict-block.tsx';
import { identityOf } from './verdicts.ts';

const question: [LucideIcon, TextKey] = [Lightbulb, 'gameleader_checks_question_caption'];
const headings: Partial<Record<ActionKind, [LucideIcon, TextKey]>> = {
  askmcquestion: question,
  askopenquestion: question,
  askphoto: [Camera, 'gameleader_checks_photo_caption'],
  askvideo: [Video, 'gameleader_checks_video_caption'],
  sendmessage: [Mail, 'gameleader_checks_message_caption'],
  sendassignmentmessage: [Mail, 'gameleader_checks_message_caption'],
};

/** The photo or video of an answer. Most can be judged from here; a tap shows the whole one. */
const MediaButton = observer(({ item }: { item: OpenCheck }) => {
  const { theme, groupId: _id } = useConsole();
  const { data, teamId: _team } = item;
  if (!data?.photoId && !data?.videoId) return null;
  const photo = data.photoId && mediaAddress(data);
  const Sign = data.photoId ? Camera : Video;
  return (
    <a
      href={pathTo('gameleaderChecksDetails', { _id, _team, _event: keyOf(item) })}
      className={`check-media ${inColours(theme, 'buttonSecondary', 'textButtonSecondary')}`}
    >
      {photo && <SentPicture src={photo} alt="" loading="lazy" />}
      <span>
        <Sign size={20} aria-hidden />
        {data.photoId
          ? i18n.__('gameleader_checks_view_photo_buttontext')
          : i18n.__('gameleader_checks_view_video_buttontext')}
      </span>
    </a>
  );
});

/** An answer in the queue, with all that is needed to judge it here. */
const GameleaderChecksItem = observer(({ item }: { item: OpenCheck }) => {
  const { theme } = useConsole();
  const { userAction, data } = item;
  const [Sign, caption] = headings[userAction.actionType] ?? [Mail];
  const address = mediaAddress(data ?? {});
  return (
    <ItemCard>
      <h2 className={applyText(theme.headerPrimary)}>
        <Sign size={20} aria-hidden />
        {caption && i18n.__(caption)}
      </h2>
      <CheckLabel item={item} />
      <GameleaderChecksBody item={item} />
      <MediaButton item={item} />
      {address && <ShareMediaBox url={address} theme={theme} />}
      <GameleaderChecksInputs item={item} />
    </ItemCard>
  );
});

const millisecondsToSettle = 500;

/** Whether an answer has just come to its place in the list: the finger may still be meant for the one before it. */
function useMoving(place: number): boolean {
  const [settled, setSettled] = useState<number>();
  const latest = useRef(place);
  latest.current = place;
  const isMoving = place !== settled;
  // biome-ignore lint/correctness/useExhaustiveDependencies: who moved on meanwhile is held once more, and no longer.
  useEffect(() => {
    if (!isMoving) return;
    const timer = setTimeout(() => setSettled(latest.current), millisecondsToSettle);
    return () => clearTimeout(timer);
  }, [isMoving, settled]);
  return isMoving;
}

const Answer = observer(({ item, place, isNear }: { item: OpenCheck; place: number; isNear: boolean }) => (
  <li className={useMoving(place) ? 'moving' : undefined}>
    <NearScreen height={item.data?.photoId ? 640 : 380} isNear={isNear} name={<CheckLabel item={item} />}>
      {() => <GameleaderChecksItem item={item} />}
    </NearScreen>
  </li>
));

/** Every answer that waits for the game leader, the oldest first. */
export default observer(function GameleaderChecks() {
  const console = useConsole();
  const { openValidations } = console;
  const list = useRef<HTMLUListElement>(null);
  // A game leader who comes back from a photo goes on where it stood; once it is judged, with the next one.
  const [backAt] = useState(() => Math.min(console.lookedAt ?? -1, openValidations.length - 1));
  useLayoutEffect(() => {
    list.current?.children[backAt]?.scrollIntoView({ block: 'center' });
    console.lookedAt = undefined;
  }, [console, backAt]);
  return (
    <PageBody wide>
      {openValidations.length === 0 && <p className="page-empty">{i18n.__('gameleader_checks_empty_message')}</p>}
      <ul ref={list} className="checks">
        {openValidations.map((check, i) => (
          <Answer key={identityOf(check)} item={check} place={i} isNear={i === backAt} />
        ))}
      </ul>
    </PageBody>
  );
});
