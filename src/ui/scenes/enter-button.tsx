import '#core/styles/primary-button.css';
import './enter-button.css';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import type { PlayerTheme } from '#core/styles/theme-values.ts';
import { Icon } from '../icon.tsx';

export interface SceneProps {
  /** The author's own text for the button. */
  caption?: string;
  theme?: PlayerTheme;
}

/** The button that opens a scene. */
export const EnterButton = observer(
  ({ caption, theme, otherwise, onClick }: SceneProps & { otherwise: TextKey; onClick(): void }) => (
    <button
      type="button"
      className="primaryButton enterScene"
      style={theme ? themeProvider.secondaryButton(theme) : undefined}
      onClick={onClick}
    >
      <Icon name="cube" />
      <span>{caption || i18n.__(otherwise)}</span>
    </button>
  ),
);
