import '#core/styles/primary-button.css';
import './late-part.css';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { isAnyPartLate } from '#platform/client/load-patiently.ts';
import { loadAnewInReach } from '#platform/client/page.ts';

/** A way on for whoever has looked at a loader for a while because a file is missing. */
export const LatePart = observer(() => {
  const [isAsking, setAsking] = useState(false);
  if (!isAnyPartLate()) return null;
  const tryAgain = async () => {
    setAsking(true);
    await loadAnewInReach();
    setAsking(false);
  };
  return (
    <button
      type="button"
      className="primaryButton latePart"
      style={themeProvider.primaryButton(null)}
      disabled={isAsking}
      onClick={tryAgain}
    >
      {fixed.loadAgain}
    </button>
  );
});
