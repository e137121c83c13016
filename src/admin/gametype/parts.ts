import type { ComponentType } from 'react';
import type { GameType } from '#model/content/game-types.ts';
import { AdminAddAction } from '../actions/action-form.tsx';
import { AdminActionOverview } from '../actions/action-list.tsx';
import { AdminEmailDetails } from './email/email-details.tsx';
import type { EmailSenders } from './email-senders.ts';
import { AdminAddProperty } from './properties/property-form.tsx';
import { AdminPropertyOverview } from './properties/property-list.tsx';
import { AdminAddEvent } from './triggers/trigger-form.tsx';
import { AdminEventOverview } from './triggers/trigger-list.tsx';

export interface PartProps {
  gameType: GameType;
}

export interface DialogProps extends PartProps {
  /** Ends the dialog in which the form stands. */
  close(): void;
}

export interface EmailDetailsProps extends DialogProps {
  /** Of the game type, in their order. */
  languages: readonly string[];
  senders: EmailSenders;
}

interface Parts {
  PropertyList?: ComponentType<PartProps>;
  NewProperty?: ComponentType<DialogProps>;
  TriggerList?: ComponentType<PartProps>;
  NewTrigger?: ComponentType<DialogProps>;
  /** Lists the actions of the trigger that is open. */
  ActionList?: ComponentType<PartProps>;
  NewAction?: ComponentType<DialogProps>;
  EmailDetails?: ComponentType<EmailDetailsProps>;
}

/** The editors that stand on the page of a game type, each in a place of its own there. */
export const parts: Parts = {
  PropertyList: AdminPropertyOverview,
  NewProperty: AdminAddProperty,
  TriggerList: AdminEventOverview,
  NewTrigger: AdminAddEvent,
  ActionList: AdminActionOverview,
  NewAction: AdminAddAction,
  EmailDetails: AdminEmailDetails,
};
