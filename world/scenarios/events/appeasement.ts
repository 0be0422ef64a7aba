/*
 * Builds three chains of events in which one country's choice fires the question to the next. A
 * chain opens on a date and conditions; events without conditions wait to be fired, so the name
 * given to `fire` must match theirs exactly. The chains for Munich and Prague are also tied by a
 * remembered variable. Province lists are worked out from `lands` when the events are built, not
 * when they happen.
 */
import type { EventDefinition } from '@/simulation/scenario/MapConfiguration';
import type { Lands } from '../Lands';
import {
  abandon,
  absorb,
  ally,
  allyWithBritain,
  annex,
  atPeace,
  decision,
  fire,
  from,
  guarantee,
  happened,
  incorporate,
  isFascist,
  makePuppet,
  news,
  occupy,
  owns,
  raiseTroops,
  remember,
  report,
  threaten,
} from './script';

/** Austria, the Sudetenland and Prague: what Germany takes without a war, if the others let it. */
export function appeasementEvents(lands: Lands): EventDefinition[] {
  return [...austria(), ...munich(lands), ...prague(lands)];
}

/**
 * A refusal raises three units and fires two events: one tells the world, the other gives Germany
 * its justification and its invasion target.
 */
function austria(): EventDefinition[] {
  // The ids end up in label keys: '0' of the first decision becomes
  // `event_germany_demand_anschluss_choice_0`. Order counts too, since an unanswered question
  // takes its first choice.
  return [
    decision(
      'germany_demand_anschluss',
      'germany',
      [from(1938, 3, 9), isFascist('germany'), atPeace('germany', 'austria')],
      [
        ['0', 1, fire('austria_anschluss_response')],
        ['1', 0],
      ],
    ),
    decision(
      'austria_anschluss_response',
      'austria',
      [],
      [
        ['0', 19, absorb('germany', 'austria'), fire('anschluss_accepted_news')],
        ['1', 1, raiseTroops('austria', 3), fire('anschluss_refused_news'), fire('austria_reject_anschluss_news')],
      ],
    ),
    report('austria_reject_anschluss_news', 'germany', [], threaten('germany', 'austria')),
    news('anschluss_accepted_news'),
    news('anschluss_refused_news'),
  ];
}

function munich(lands: Lands): EventDefinition[] {
  // `atPeace` also fails for a country that is gone, so the demand needs all three to exist as
  // well.
  const everyoneAtPeace = ['czechoslovakia', 'uk', 'france'].map((key) => atPeace('germany', key));
  const cede = [incorporate('germany', lands.area('sudetenland')), fire('munich_agreement_news')];
  const defy = [raiseTroops('czechoslovakia', 4), fire('munich_czech_defiance_news')];
  const franceSigns = [abandon('france', 'czechoslovakia'), fire('munich_czech_alone')];
  const franceStandsFirm = [ally('france', 'czechoslovakia'), fire('munich_czech_backed')];
  // Britain's answer picks which question France gets, and France's picks which one the Czechs
  // get. A computer Britain gives way, as backing weighs 0, and France then signs. The Czechs,
  // left alone, favour ceding by 19 to 1; with France behind them they favour defiance by 9 to 1.
  return [
    decision(
      'germany_demand_sudetenland',
      'germany',
      [from(1938, 9, 12), isFascist('germany'), ...everyoneAtPeace],
      [
        ['0', 1, fire('sudetenland_czech_news'), fire('munich_uk_response')],
        ['1', 0],
      ],
    ),
    report('sudetenland_czech_news', 'czechoslovakia'),
    decision(
      'munich_uk_response',
      'uk',
      [],
      [
        ['0', 1, fire('munich_france_uk_appeased')],
        ['1', 0, guarantee('uk', 'czechoslovakia'), fire('munich_france_uk_backed')],
      ],
    ),
    decision(
      'munich_france_uk_appeased',
      'france',
      [],
      [
        ['0', 1, ...franceSigns],
        ['1', 0, ...franceStandsFirm],
      ],
    ),
    decision(
      'munich_france_uk_backed',
      'france',
      [],
      [
        ['0', 9, ally('france', 'uk'), ...franceStandsFirm],
        ['1', 1, ...franceSigns],
      ],
    ),
    decision(
      'munich_czech_alone',
      'czechoslovakia',
      [],
      [
        ['0', 19, ...cede],
        ['1', 1, ...defy],
      ],
    ),
    decision(
      'munich_czech_backed',
      'czechoslovakia',
      [],
      [
        ['0', 1, ...cede],
        ['1', 9, ...defy],
      ],
    ),
    news('munich_agreement_news', [], [remember('munichAgreement')]),
    news('munich_czech_defiance_news', [], threaten('germany', 'czechoslovakia')),
  ];
}

function prague(lands: Lands): EventDefinition[] {
  // Land that is Slovak today goes to Slovakia with cores, land that is Ukrainian today to Hungary
  // without them. Both shares are listed ahead of the annexation.
  const breakUp = [
    abandon('uk', 'czechoslovakia'),
    incorporate('slovakia', lands.lostSince1936('czechoslovakia', 'slovakia')),
    occupy('hungary', lands.lostSince1936('czechoslovakia', 'ukraine')),
    annex('germany', 'czechoslovakia'),
    makePuppet('germany', 'slovakia'),
  ];
  // The variable is set by the news of the agreement, so the march on Prague can follow only if
  // the Czechs ceded, not if they defied.
  const afterMunich = [isFascist('germany'), happened('munichAgreement'), atPeace('germany', 'czechoslovakia')];
  return [
    decision(
      'germany_finish_off_czechoslovakia',
      'germany',
      [from(1939, 3, 15), ...afterMunich],
      [
        ['march', 1, ...breakUp],
        ['enough', 0],
      ],
    ),
    decision(
      'uk_reaction_germany_breaks_munich',
      'uk',
      [from(1939, 3, 31), owns('germany', lands.named('Prague').id), atPeace('uk', 'poland')],
      [
        ['alliance', 1, ...allyWithBritain('france'), fire('poland_uk_alliance_response')],
        ['stand_down', 0],
      ],
    ),
    decision(
      'poland_uk_alliance_response',
      'poland',
      [],
      [
        ['accept', 1, ally('poland', 'uk'), ally('poland', 'france')],
        ['alone', 0],
      ],
    ),
  ];
}
