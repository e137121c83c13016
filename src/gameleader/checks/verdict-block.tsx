import './verdict-block.css';
import { Button, TextInput } from '@mantine/core';
import ThumbsDown from 'lucide-react/icons/thumbs-down';
import ThumbsUp from 'lucide-react/icons/thumbs-up';
import { runInAction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import { applyStroke, inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { Loading } from '#ui/loading.tsx';
import { anyText } from '#ui/own-text.ts';
import { useConsole } from '../console.ts';
import type { OpenCheck } from './open-validations.ts';
import { judge, verdictOn } from './verdicts.ts';

const Award = observer(({ item }: { item: OpenCheck }) => {
  const { group } = useConsole();
  const verdict = verdictOn(item);
  const { propertyAwardProperty, propertyAwardRange: { min, max, step } = {} } = item.userAction;
  const property = group.game.properties.find(({ _id }) => _id === propertyAwardProperty);
  const name = anyText(property?.propertyName);
  const before = useRef(verdict.sliderValue);
  const award = (value: number) =>
    runInAction(() => {
      verdict.sliderValue = value;
    });
  return (
    <div className="verdict-award">
      <span>{name}</span>
      <output>{verdict.sliderValue}</output>
      <input
        type="range"
        aria-label={name}
        min={Number(min) || 0}
        max={Number(max) || 0}
        step={Number(step) || 1}
        value={verdict.sliderValue}
        onChange={({ currentTarget }) => award(currentTarget.valueAsNumber)}
        onPointerDown={() => {
          before.current = verdict.sliderValue;
        }}
        // The finger scrolls the list: it must give no points.
        onPointerCancel={() => award(before.current)}
      />
    </div>
  );
});

/** Judges one answer: with an award where the game gives one, and a word to the team if the game leader has one. */
export const GameleaderChecksInputs = observer(({ item }: { item: OpenCheck }) => {
  const { theme, group } = useConsole();
  const verdict = verdictOn(item);
  const isClosed = verdict.processing || group.archived;
  const { manualCheck, manualCheckMode } = item.userAction;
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
        onChange={({ currentTarget }) =>
          runInAction(() => {
            verdict.message = currentTarget.value;
          })
        }
      />
      {manualCheck && manualCheckMode === 'propertyAward' && <Award item={item} />}
      <div className="verdict-buttons">
        <Button
          className={inColours(theme, 'alertSuccess', 'textAlert')}
          size="xl"
          leftSection={<ThumbsUp size={22} aria-hidden />}
          disabled={isClosed}
          onClick={() => void judge(item, true)}
        >
          {i18n.__('gameleader_checks_correct_buttontext')}
        </Button>
        <Button
          className={inColours(theme, 'alertError', 'textAlert')}
          size="xl"
          leftSection={<ThumbsDown size={22} aria-hidden />}
          disabled={isClosed}
          onClick={() => void judge(item, false)}
        >
          {i18n.__('gameleader_checks_incorrect_buttontext')}
        </Button>
        {verdict.processing && <Loading size="small" color={applyStroke(theme.buttonSecondary)} />}
      </div>
    </div>
  );
});
