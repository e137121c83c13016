import '#core/styles/primary-button.css';
import './late-part.css';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { isAnyPartLate } from '#platform/client/load-patiently.ts';
import { pageClient } from '#platform/client/page.ts';
import { loadAnewInReach } from './missing-files.ts';

/** A way on for whoever has looked at "Loading …" for a while because a file is missing, the texts' perhaps. */
export const LatePart = observer(() => {
  const [isAsking, setAsking] = useState(false);
  const tryAgain = async () => {
    setAsking(true);
    await loadAnewInReach(pageClient());
    setAsking(false);
  };
  return (
    <div className="late-part" role="status">
      {isAnyPartLate() && (
        <button
          type="button"
          className="primaryButton"
          style={themeProvider.primaryButton(null)}
          disabled={isAsking}
          onClick={tryAgain}
        >
          {fixed.loadAgain}
        </button>
      )}
    </div>
  );
});
