/*
 * Builds short chains of offers and answers around Italy and Germany. Typically a dated event asks
 * the stronger country whether to act, and its choice fires an undated question to the weaker one,
 * whose answer settles the matter or leads to war. The chains share no variables; each opening
 * event checks only its date, the asker's ideology and peace with the target.
 */
import type { EventCondition, EventDefinition } from '@/simulation/scenario/MapConfiguration';
import { ally, annex, atPeace, attack, decision, fire, from, guarantee, isFascist, setAggressiveness } from './script';

/** Italy's adventures across the Adriatic, and Germany's search for allies. */
export function balkanEvents(): EventDefinition[] {
  return [
    ...italianAdventures(),
    ...invitation('hungary', from(1940, 11, 20)),
    ...invitation('romania', from(1940, 11, 23)),
    ...invitation('bulgaria', from(1941, 3, 1)),
    decision(
      'germany_pressure_yugoslavia',
      'germany',
      [from(1941, 3, 25), isFascist('germany'), atPeace('germany', 'yugoslavia')],
      [
        ['pressure', 9, fire('yugoslavia_axis_pressure')],
        ['skip', 1],
      ],
    ),
    decision(
      'yugoslavia_axis_pressure',
      'yugoslavia',
      [],
      [
        ['axis', 1, ally('yugoslavia', 'germany')],
        ['refuse', 4, ...attack('germany', 'yugoslavia')],
      ],
    ),
  ];
}

/**
 * Albania's refusal goes back to Italy as a third question, where backing down weighs 0, so a
 * computer Italy attacks. The invasion of Greece does not ask what became of Albania.
 */
function italianAdventures(): EventDefinition[] {
  return [
    decision(
      'italy_albania_ultimatum',
      'italy',
      [from(1939, 3, 25), isFascist('italy'), atPeace('italy', 'albania')],
      [
        ['demand', 1, fire('albania_submission_response')],
        ['leave', 0],
      ],
    ),
    decision(
      'albania_submission_response',
      'albania',
      [],
      [
        ['submit', 3, annex('italy', 'albania')],
        ['resist', 1, fire('italy_albania_refused')],
      ],
    ),
    decision(
      'italy_albania_refused',
      'italy',
      [],
      [
        ['attack', 1, ...attack('italy', 'albania')],
        ['backdown', 0, setAggressiveness('italy', 0.4)],
      ],
    ),
    decision(
      'italy_invade_greece',
      'italy',
      [from(1940, 10, 28), isFascist('italy'), atPeace('italy', 'greece')],
      [
        ['invade', 9, guarantee('uk', 'greece'), ...attack('italy', 'greece')],
        ['hold', 1],
      ],
    ),
  ];
}

/**
 * Both event names are made from `key`, which keeps the pair linked: 'hungary' gives
 * `germany_invite_hungary`, which fires `hungary_axis_decision`. A computer player accepts by 9 to
 * 1.
 */
function invitation(key: string, date: EventCondition): EventDefinition[] {
  return [
    decision(
      `germany_invite_${key}`,
      'germany',
      [date, isFascist('germany'), atPeace('germany', key)],
      [
        ['invite', 1, fire(`${key}_axis_decision`)],
        ['skip', 0],
      ],
    ),
    decision(
      `${key}_axis_decision`,
      key,
      [],
      [
        ['axis', 9, ally(key, 'germany')],
        ['neutral', 1],
      ],
    ),
  ];
}
