/*
 * Gives the test of AR content its instructions and the button that ends it. The steps open with
 * the tracking image, whose name is put between two fixed texts, and the caller's own steps
 * follow, keyed by their text.
 */
import '#core/styles/primary-button.css';
import './enter-button.css';
import { observer } from 'mobx-react-lite';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { Icon } from '../icon.tsx';
import type { SceneProps } from './enter-button.tsx';

/** The instructions of a test of AR content. */
export const TestSteps = observer(({ tracker = '', steps }: { tracker?: string; steps: readonly string[] }) => (
  <ol className="testSteps">
    <li>
      {fixed.trackingImage} <em>{tracker}</em> {fixed.trackingImageReady}
    </li>
    {steps.map(step => (
      <li key={step}>{step}</li>
    ))}
  </ol>
));

/**
 * Without a theme the button keeps the look of its classes alone; what closing means is up to the
 * caller.
 */
export const CloseTest = observer(({ theme, onClick }: Pick<SceneProps, 'theme'> & { onClick(): void }) => (
  <button
    type="button"
    className="primaryButton enterScene"
    style={theme ? themeProvider.tertiaryButton(theme) : undefined}
    onClick={onClick}
  >
    <Icon name="close" />
    {fixed.closeArTest}
  </button>
));
