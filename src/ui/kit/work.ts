import { useRef, useState } from 'react';
import { tellFailure } from './dialogs.tsx';

/**
 * Runs the work of a button: one piece at a time, for as long as `isBusy`. A failure is told with its reason. `run`
 * says whether all went well.
 */
export function useWork(): { isBusy: boolean; run(work: () => Promise<unknown>): Promise<boolean> } {
  const [isBusy, setBusy] = useState(false);
  const isRunning = useRef(false);
  const run = async (work: () => Promise<unknown>) => {
    if (isRunning.current) return false;
    isRunning.current = true;
    setBusy(true);
    try {
      await work();
      return true;
    } catch (error) {
      void tellFailure(error);
      return false;
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  };
  return { isBusy, run };
}
