import { i18n } from '#core/i18n/i18n.ts';
import './engine-signs.css';
import { observer } from 'mobx-react-lite';
import { type CSSProperties, useState } from 'react';
import { applyText } from '#core/colour-classes.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { inlineMarkup } from '#core/inline-marks.ts';
import type { ThemeFields } from '#core/theme.ts';
import { isRecord } from '#platform/shared/filters.ts';
import { playerTheme } from './current-theme.ts';
import { Icon } from './icon.tsx';
import type { ShownNotice } from './notices.ts';

const boxColours = {
  info: 'alert',
  success: 'alertSuccess',
  warning: 'alertWarning',
  error: 'alertError',
} as const;

/** Links whose notice ends with a way to open what it is about. */
const openable: unknown[] = ['open-messages', 'open-inbox', 'test'];

interface AlertCustomProps {
  notice: ShownNotice;
  position?: string;
  effect?: string;
  /** The place of the notice among the others. */
  boxPosition?: CSSProperties;
  onOpen?(link: string, linkId: string | undefined): void;
  onClose?(): void;
}

/** One notice in the colours of the player's game, or of the theme that it brings along. */
export const AlertCustom = observer(
  ({ notice, position = 'bottom-right', effect = 'slide', boxPosition, onOpen, onClose }: AlertCustomProps) => {
    const { link, linkId, theme } = notice.options;
    // The text keeps the colour with which it began, whatever theme comes meanwhile.
    const [ownTheme] = useState(playerTheme);
    const boxTheme: Partial<ThemeFields> | undefined = isRecord(theme) ? theme : playerTheme();
    const box = boxTheme?.[boxColours[notice.kind]] ?? `s-alert-${notice.kind}`;
    const text = applyText(ownTheme?.textAlert);
    return (
      <div
        id={notice.id}
        className={`s-alert-box ${box} ${text} s-alert-${position} s-alert-effect-${effect} s-alert-show`}
        style={boxPosition}
        role={notice.kind === 'error' ? 'alert' : 'status'}
      >
        <p className={text}>
          {inlineMarkup(notice.message)}
          {openable.includes(link) && (
            <>
              {' | '}
              <button
                type="button"
                className={`${link} ${applyText(boxTheme?.textAlertLink)}`}
                data-message-id={linkId}
                onClick={() => onOpen?.(String(link), typeof linkId === 'string' ? linkId : undefined)}
              >
                {fixed.open}
              </button>
            </>
          )}
        </p>
        <button type="button" className={`s-alert-close custom-close ${text}`} onClick={onClose}>
          <Icon name="close" label={i18n.__('close')} />
        </button>
      </div>
    );
  },
);
