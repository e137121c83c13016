/*
 * Lets a team answer an assignment by choosing a team from a ranking. The outer component waits
 * for the scores; the inner one then reads the ranking, puts it into the order it had at first,
 * and submits the chosen team's id. While its own team is the only one there, players get a button
 * that submits a plain confirmation instead, and, where the assignment is marked as not closable,
 * a sign that leads to the group's home page.
 */
import './team-picker.css';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import type { HighscoreEntry } from '#model/play/ranking.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { LongList } from '#ui/long-list.tsx';
import { goTo } from '#ui/navigation.ts';
import { usePlay } from '../play/play.ts';
import { scoresOfTeams, teamsToChoose } from '../scores/group-ranking.ts';
import { OwnRanking } from '../scores/own-ranking.tsx';
import { PropertyValue } from '../scores/property-value.tsx';
import { Button } from '../ui/button.tsx';
import { Loader } from '../ui/loader.tsx';
import { SignButton } from '../ui/sign-button.tsx';
import type { AnswerFormProps } from './answer-form.tsx';

/**
 * A ranking line in the shape that the list takes. The `_id` repeats the line's teamId, and the
 * row submits it as the answer.
 */
interface Choice {
  _id: string;
  line: HighscoreEntry;
}

const Teams = observer(({ assignment, disabled, sent, submitEvent }: AnswerFormProps) => {
  const { group, team, theme } = usePlay();
  const { extraInfo, nonClosable } = assignment.userAction;
  // At most one property is asked for, the one that the assignment is about; without extraInfo the
  // list of properties is empty.
  const ranking = teamsToChoose(group, team._id, extraInfo ? [extraInfo.property] : []);
  // Scores change all the time: no team may come under a finger that means another one.
  const [places] = useState(() => new Map(ranking.map(({ teamId }, place) => [teamId, place])));
  // A team that came after the first render has no kept place and goes behind all that have one:
  // with three teams at 0, 1 and 2, each newcomer gets 3. Newcomers tie, and the stable sort
  // leaves them in the order of the ranking.
  const placeOf = ({ teamId }: HighscoreEntry) => places.get(teamId) ?? places.size;
  ranking.sort((a, b) => placeOf(a) - placeOf(b));
  // This also holds for an empty ranking, so the button to continue appears there too.
  const isAlone = ranking.every(({ teamId }) => teamId === team._id);
  const ownScore = ranking.find(({ teamId }) => teamId === team._id);
  return (
    <>
      {nonClosable && isAlone && (
        <SignButton
          icon="close"
          label={i18n.__('close')}
          className="closeAssignment"
          style={themeProvider.backButtonEmphasize(theme)}
          onClick={() => goTo('play.home_new', { _id: group._id })}
        />
      )}
      {ownScore?.properties.length ? <OwnRanking teamScore={ownScore} className="extendedWidth" /> : null}
      <ul className="teamPicker">
        <LongList
          of="list"
          records={ranking.map(line => ({ _id: line.teamId, line }))}
          rowHeight={60}
          textOf={({ line }: Choice) => line.teamName}
        >
          {({ _id: teamId, line }: Choice) => {
            const [property] = line.properties;
            // The own team stays in the list but can't be chosen. `aria-disabled` alone doesn't
            // stop a click, so the handler has to check this as well.
            const isOwn = teamId === team._id;
            return (
              <li>
                <Button
                  className={isOwn ? 'own' : ''}
                  style={isOwn ? themeProvider.assignmentItem(theme) : undefined}
                  aria-disabled={isOwn}
                  disabled={disabled}
                  aria-busy={sent?.teamId === teamId}
                  onClick={() => isOwn || submitEvent({ teamId })}
                >
                  <span>{line.teamName}</span>
                  {property && (
                    <span style={themeProvider.propertyValue(theme)} className="propertyValue">
                      <PropertyValue value={property.value} />
                    </span>
                  )}
                </Button>
              </li>
            );
          }}
        </LongList>
      </ul>
      {isAlone && (
        <>
          <p style={themeProvider.generalText(theme)}>{i18n.__('player_assignments_no_other_team')}</p>
          <Button disabled={disabled} aria-busy={!!sent?.confirm} onClick={() => submitEvent({ confirm: true })}>
            {i18n.__('continue')}
          </Button>
        </>
      )}
    </>
  );
});

/** An answer that names another team of the game. Where the assignment is about a property, it tells who has how much. */
export const TeamPicker = observer((props: AnswerFormProps) => {
  // The first render of the inner component fixes the order of the teams, so it must not happen
  // before the scores are there: with no places kept, all teams would tie and move with every
  // change of the ranking. The key on the draft's name makes another assignment start with an
  // order of its own.
  const isReady = useSubscriptions([scoresOfTeams]);
  return isReady ? <Teams key={props.draft.name} {...props} /> : <Loader />;
});
