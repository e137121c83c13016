/*
 * Serves `holdChain` with a server lock named after the trigger.
 */
import { lock } from '#platform/server/binding.ts';
import { holdChain } from './action-chain.ts';

holdChain.serve(triggerId => lock(`trigger ${triggerId}`));
