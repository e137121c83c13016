import type { Option } from '#admin/ui/multi-select.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import type { Lacks } from '#model/push/lacks.ts';
import { fieldNames } from '#model/push/pushable-fields.ts';
import { type PushedKind, pushedKinds } from '#model/push/worker-jobs.ts';

/** Fields that authors know as one thing, under the text that names it. Some always go along, and have only their name here. */
const fields: Record<PushedKind, Partial<Record<TextKey, string>>> = {
  general: {
    admin_gametype_languages: 'gameTypeLanguages',
    admin_gametype_links: 'gameTypeLinks',
    admin_gametype_icon: 'gameTypeIconId',
    admin_gametype_player_icon: 'gameTypePlayerIconId gameTypePlayerIconSize',
    admin_gametype_theme: 'gameTypeTheme',
    admin_push_field_players: 'gameTypeMinPlayers gameTypeMaxPlayers gameTypeAccountCreation',
    admin_gametype_noGps_caption: 'gameTypeNoGps gameTypeOverlayImage',
    admin_push_field_chat:
      'gameTypeMessageMode gameTypeHideCamera gameTypeSwitchInbox gameTypeChatButton gameTypeAssignmentButton',
    admin_gametype_send_score_email:
      'gameTypeSendEndEmail gameTypeSendScores gameTypeSendPhotos gameTypeSendScoresOn gameTypeSendScoresTo ' +
      'gameTypeSendScoresToAddress gameTypeSendScoresFromEmail gameTypeSendScoresFromName gameTypeSendScoresBcc ' +
      'gameTypeSendScoresSubject gameTypeSendScoresBody gameTypeSendScoresCTA gameTypeSendScoresLink ' +
      'gameTypeSendScoresLinkText gameTypeSendScoresOnboardingText',
    admin_billing_tag: 'gameTypeBillingTag',
  },
  properties: {
    admin_rollout_edit_event_name_advanced: 'propertyName propertyDescription',
    admin_gametype_properties_propertyfor: 'propertyAppliesTo',
    admin_gametype_properties_display: 'propertyDisplayUser',
    admin_gametype_properties_alert: 'propertyAlert',
    admin_gametype_properties_highscore: 'propertyShowHighscore',
    admin_gametype_properties_default_value: 'propertyDefault',
    admin_icon: 'propertyIconId',
  },
  events: {
    admin_rollout_edit_event_name_advanced: 'eventName eventDescription',
    admin_gametype_triggers_latlng_radius_caption: 'eventRadius',
    admin_icon: 'eventIconId eventIconSize eventFaIcon',
    admin_push_field_active: 'eventActive eventVisible eventAnnotationVisible eventManualTriggerAllowed',
    admin_gametype_triggers_reuse_caption: 'eventMultiUse',
    admin_gametype_triggers_qrcode: 'eventCustomQRId',
    admin_gametype_triggers_latlng_placement_caption: 'eventPlacement eventPlacementDistanceMin eventPlacementDistance',
    admin_gametype_triggers_timer: 'eventTimerTimeout eventTimerUnits',
    admin_gametype_triggers_quiz_mode: 'eventQuizMode eventQuizModeProperties',
  },
  actions: {
    admin_push_field_actionType: 'actionType',
    // What an action says and asks belongs together: a question with its answer and its picture.
    admin_push_field_texts:
      'title question message pages continueText linkUrl linkText errorMessage closeButtonText ' +
      'answerA answerB answerC answerD answerCorrect answer altAnswer answerDetails ' +
      'image images sound video ar arButton vr vrButton gpx',
    admin_push_field_choices: 'options defaultOption',
    admin_push_field_values: 'operator value swap appliesTo quizModePropertiesWithValues visibleProperty',
    admin_push_field_opening: 'openDirect silent nonClosable sticky readConfirm soundConfig',
    admin_push_field_answering: 'looseMatching codeInput multiline isSurvey sourceType highQuality duration',
    admin_push_field_tries: 'timeoutLimit retryAllowed retryLimit retryTimeout errorMessageSetting errorEventId',
    admin_manualcheck: 'manualCheck manualCheckMode propertyAwardProperty propertyAwardRange reviewStep',
    admin_push_field_visible:
      'visible closeable timeout changeAllVisibleInactiveValueTo setManualTriggerAllowed changeTeamIconId changeTeamIconSize',
    admin_push_field_end: 'endGameMode stopTimers clearInbox',
    admin_gametype_actions_callwebhook: 'callWebhookUrl sendGroupId sendTeamId sendTeamName sendActionId sendMediaUrl',
  },
};

/** The options of a kind, or those that are chosen at first. The value of an option holds the names of its fields. */
export function getFields(kind: PushedKind, defaultsOnly = false): Option[] {
  const offered = fieldNames(kind, defaultsOnly);
  return Object.entries(fields[kind])
    .filter(([, names]) => names.split(' ').every(name => offered.includes(name)))
    .map(([label, value]) => ({ value, label: i18n.__(label as TextKey) }));
}

/** What a push proposes to pass on. */
export const usualFields = (kind: PushedKind) => getFields(kind, true).map(({ value }) => value);

/** The fields behind chosen options; "all" stands for every one. */
export const attributesOf = (kind: PushedKind, chosen: readonly string[]): string[] =>
  (chosen.includes('all') ? getFields(kind).map(({ value }) => value) : chosen).flatMap(names => names.split(' '));

/** The options that an author has picked. Who takes one out of the proposal leaves the others as they were proposed. */
export const pickedOf = (chosen: readonly string[], before: readonly string[], picked: readonly string[] = []) =>
  chosen.filter(name => name === 'all' || picked.includes(name) || !before.includes(name));

const captions = {
  general: 'admin_push_general_caption',
  properties: 'admin_push_properties_caption',
  events: 'admin_push_triggers_caption',
  actions: 'admin_push_actions_caption',
} as const satisfies Record<PushedKind, TextKey>;

/** The options of a kind that hold one of these fields. */
export const optionsWith = (kind: PushedKind, names: readonly string[] = []): Option[] =>
  getFields(kind).filter(({ value }) => value.split(' ').some(name => names.includes(name)));

/** The changes that go along with a push of these options, and those that don't. */
export function parted(lacks: Lacks, optionsOf: (kind: PushedKind) => readonly string[]) {
  const part = (goes: boolean): Lacks =>
    Object.fromEntries(
      pushedKinds.map(kind => {
        const picked = attributesOf(kind, optionsOf(kind));
        const free = !picked.length ? [] : (lacks[kind] ?? []).filter(name => !fieldNames(kind).includes(name));
        return [kind, (lacks[kind] ?? []).filter(name => [...picked, ...free].includes(name) === goes)];
      }),
    );
  return { goes: part(true), stays: part(false) };
}

/** Changes in words: "Triggers (Icon), Actions (Texts, Answers and choices)". */
export function described(lacks: Lacks): string {
  const parts = pushedKinds.flatMap(kind => {
    const known = Object.entries(fields[kind]).map(([label, those]) => [label as TextKey, those.split(' ')] as const);
    const names = lacks[kind] ?? [];
    const labels = known
      .filter(([, those]) => those.some(name => names.includes(name)))
      .map(([label]) => i18n.__(label));
    const isNamed = (name: string) => known.some(([, those]) => those.includes(name));
    const all = names.every(isNamed) ? labels : [...labels, i18n.__('admin_push_whole_parts')];
    return all.length ? [`${i18n.__(captions[kind])} (${all.join(', ')})`] : [];
  });
  return parts.join(', ');
}
