import './verdict-block.css';
import { Button, TextInput } from '@mantine/core';
import ThumbsDown from 'lucide-react/icons/thumbs-down';
import ThumbsUp from 'lucide-react/icons/thumbs-up';
import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import { applyStroke, inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { nearestAward } from '#model/content/awards.ts';
import { clientState } from '#platform/client/page.ts';
import { Loading } from '#ui/loading.tsx';
import { anyText } from '#ui/own-text.ts';
import { useConsole } from '../console.ts';
import { askFirst } from '../ui/ask-first.ts';
import { endsChain, rulesOf } from './check-rules.ts';
import type { OpenCheck } from './open-validations.ts';
import { draftVerdict, isJudging, judge } from './verdicts.ts';

const Award = observer(({ item }: { item: OpenCheck }) => {
  const { group } = useConsole();
  const draft = draftVerdict(item);
  const verdict = clientState.get(draft);
  const { propertyAwardProperty, propertyAwardRange } = rulesOf(item, group.game.actions);
  const { min, max, step } = propertyAwardRange ?? {};
  const award = nearestAward(propertyAwardRange, verdict.award);
  const property = group.game.properties.find(({ _id }) => _id === propertyAwardProperty);
  const name = anyText(property?.propertyName);
  const before = useRef(verdict.award);
  const give = (award: number) => clientState.set(draft, { ...verdict, award });
  return (
    <div className="verdict-award">
      <span>{name}</span>
      <output>{award}</output>
      <input
        type="range"
        aria-label={name}
        min={Number(min) || 0}
        max={Number(max) || 0}
        step={Number(step) || 1}
        value={award}
        onChange={({ currentTarget }) => give(currentTarget.valueAsNumber)}
        onPointerDown={() => {
          before.current = verdict.award;
        }}
        // A finger that begins to scroll the list must give no points.
        onPointerCancel={() => give(before.current)}
      />
    </div>
  );
});

/** Judges one answer: with an award where the game gives one, and a word to the team if the game leader has one. */
export const GameleaderChecksInputs = observer(({ item }: { item: OpenCheck }) => {
  const { theme, group } = useConsole();
  const draft = draftVerdict(item);
  const verdict = clientState.get(draft);
  const rejection = i18n.__('gameleader_checks_incorrect_buttontext');
  const isClosed = isJudging(item) || group.archived;
  const { manualCheck, manualCheckMode } = rulesOf(item, group.game.actions);

  async function reject(): Promise<void> {
    const question = i18n.markup('gameleader_checks_last_try', { team: item.teamName });
    const isMeant = !endsChain(item, group.game) || (await askFirst(question, rejection));
    if (isMeant) judge(item, false);
  }

  return (
    <div className="verdict">
      <TextInput
        size="md"
        label={i18n.__('gameleader_checks_message_caption')}
        placeholder={i18n.__('gameleader_checks_message_placeholder')}
        classNames={{ input: inColours(theme, 'chatInput', 'textChatInput') }}
        autoCapitalize="sentences"
        autoCorrect="off"
        autoComplete="off"
        value={verdict.message}
        onChange={({ currentTarget }) => clientState.set(draft, { ...verdict, message: currentTarget.value })}
      />
      {manualCheck && manualCheckMode === 'propertyAward' && <Award item={item} />}
      <div className="verdict-buttons">
        <Button
          className={inColours(theme, 'alertSuccess', 'textAlert')}
          size="xl"
          leftSection={<ThumbsUp size={22} aria-hidden />}
          disabled={isClosed}
          onClick={() => judge(item, true)}
        >
          {i18n.__('gameleader_checks_correct_buttontext')}
        </Button>
        <Button
          className={inColours(theme, 'alertError', 'textAlert')}
          size="xl"
          leftSection={<ThumbsDown size={22} aria-hidden />}
          disabled={isClosed}
          onClick={() => void reject()}
        >
          {rejection}
        </Button>
        {isJudging(item) && <Loading size="small" color={applyStroke(theme.buttonSecondary)} />}
      </div>
    </div>
  );
});
