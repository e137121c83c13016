/*
 * Sets how the map and the team appear, one function for each kind of action. The turn hands each
 * of them a step; it writes straight into that step's team, so the change holds for the steps that
 * follow, and it returns a passing outcome with a text in the team's language. Where the settings
 * leave out `visible`, it counts as false: such an action hides.
 */
import { i18n } from '#core/i18n/i18n.ts';
import type { Outcome } from '../progress.ts';
import { passes, type Step } from './turn.ts';

// The kinds of action that set one field of the team. Players see the change itself; the texts are for the live log.

const seen = (shown: boolean) => (shown ? 'visible' : 'invisible');

const hasUrl = (value: unknown): value is { url: string } =>
  typeof value === 'object' && value !== null && 'url' in value && typeof value.url === 'string';

export function changeMapOverlay({ team, settings }: Step): Outcome {
  const { image, visible = false, closeable, closeButtonText } = settings;
  team.mapOverlay = { image, visible, closeInfo: { closeable, closeButtonText } };
  const values = { user: team._id, value: visible, image: hasUrl(image) ? image.url : 'Image N/A' };
  return passes(i18n.__('mapoverlay_visibility_changed', values, team.teamLanguage));
}

export function changeMapGPX({ team, settings: { gpx, visible = false } }: Step): Outcome {
  team.mapGPX = { gpx, visible };
  const values = { user: team._id, value: visible, gpx: gpx?.url ?? 'GPX N/A' };
  return passes(i18n.__('mapgpx_visibility_changed', values, team.teamLanguage));
}

export function changeOthersVisible({ team, settings: { visible = false } }: Step): Outcome {
  team.othersVisible = { visible };
  const values = { user: team._id, value: seen(visible) };
  return passes(i18n.__('othersvisible_visibility_changed', values, team.teamLanguage));
}

export function changeTeamVisible({ team, settings: { visible = false } }: Step): Outcome {
  // Stored the other way round from the setting: `visible: true` gives `invisible: false`, and a
  // setting left out makes the team invisible.
  team.invisible = !visible;
  const values = { user: team.teamName, value: seen(visible) };
  return passes(i18n.__('teamvisible_visibility_changed', values, team.teamLanguage));
}

export function changeTeamIcon({ team, settings }: Step): Outcome {
  // Icon and size are replaced together. An action that gives an icon without a size also
  // overwrites the size that the team had with undefined.
  team.playerIconId = settings.changeTeamIconId;
  team.playerIconSize = settings.changeTeamIconSize;
  return passes(i18n.__('teamicon_changed', { user: team.teamName }, team.teamLanguage));
}

export function changeShowHighscores({ team, settings: { visible = false } }: Step): Outcome {
  team.showHighscores = { visible };
  const values = { user: team._id, value: visible };
  return passes(i18n.__('showhighscores_visibility_changed', values, team.teamLanguage));
}
