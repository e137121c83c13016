import type { ActionKind } from '../../content/actions.ts';
import type { AnswerData, Outcome } from '../progress.ts';
import type { Team } from '../teams.ts';
import { confirmMessage } from './assignments.ts';
import { fireBlankForTeam } from './blank-triggers.ts';
import { changeLatLngCompass } from './compass.ts';
import { endGame } from './end-of-game.ts';
import { followOption, judgeAnswer } from './judging.ts';
import {
  changeMapGPX,
  changeMapOverlay,
  changeOthersVisible,
  changeShowHighscores,
  changeTeamIcon,
  changeTeamVisible,
} from './map-and-team.ts';
import { sendMessage } from './messages.ts';
import { placeUserLatLng } from './placing.ts';
import { changeProperty, checkProperty, takeProperty } from './properties.ts';
import { changeAllVisibleInactive, changeTriggerStates } from './trigger-states.ts';
import { pauseTargetTimer, startTargetTimer, stopTargetTimer } from './trigger-timers.ts';
import type { Step } from './turn.ts';
import { callWebhook } from './webhooks.ts';

function chosenTeam({ turn }: Step, { teamId = '' }: AnswerData): Team {
  const team = turn.teams[teamId];
  if (!team) throw new Error('A chosen team has to be at hand.');
  return team;
}

/** What each kind of action does. Those that ask for something get a fitting answer. */
export const actionEffects: Record<ActionKind, (step: Step, answer: AnswerData) => Outcome> = {
  checkproperty: checkProperty,
  changeproperty: changeProperty,
  takeproperty: (step, answer) => takeProperty(step, chosenTeam(step, answer)),

  askmcquestion: judgeAnswer,
  askopenquestion: judgeAnswer,
  askphoto: judgeAnswer,
  askvideo: judgeAnswer,
  choicepicker: followOption,

  sendmessage: step => (step.settings.readConfirm ? confirmMessage(step) : sendMessage(step)),
  sendassignmentmessage: confirmMessage,
  sendchatmessage: sendMessage,

  starttimer: startTargetTimer,
  pausetimer: pauseTargetTimer,
  stoptimer: stopTargetTimer,
  fireblank: (step, answer) =>
    fireBlankForTeam(step, step.settings.appliesTo === 'other' ? chosenTeam(step, answer) : step.team),

  changelatlngvisible: changeTriggerStates,
  changelatlngactive: changeTriggerStates,
  changelatlngactivevisible: changeTriggerStates,
  changeuserbuttonvisible: changeTriggerStates,
  changeuserbuttonactive: changeTriggerStates,
  changeuserbuttonactivevisible: changeTriggerStates,
  changeallvisibleinactive: changeAllVisibleInactive,
  changelatlngcompass: changeLatLngCompass,
  placeuserlatlng: placeUserLatLng,

  changemapoverlay: changeMapOverlay,
  changemapgpx: changeMapGPX,
  changeothersvisible: changeOthersVisible,
  changeteamvisible: changeTeamVisible,
  changeteamicon: changeTeamIcon,
  changeshowhighscores: changeShowHighscores,

  stopgame: endGame,
  callwebhook: callWebhook,
};
