import { autorun } from 'mobx';
import { useEffect } from 'react';
import { clientState } from '#platform/client/page.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { featureFlags, userSettings } from '#ui/client-state.ts';

/** Keeps the customer's feature flags where the editors read them: an empty list of their own counts too. */
export function useFeatureFlags(): void {
  useEffect(() => {
    return autorun(() =>
      clientState.set(featureFlags, clientState.get(userSettings)?.features ?? publicSettings().features),
    );
  }, []);
}
