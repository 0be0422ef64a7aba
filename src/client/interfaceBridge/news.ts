/*
 * Turns simulation events into messages for the news feed. A handler reduces its event to the
 * countries involved, or to false when it should not be told, and emitNewsMessage then adds the
 * text, the tick and the display data before it emits 'news-message'. The fall and the return of a
 * country also pass a cooldown, whose last ticks are kept by country id on the controller. The
 * methods take the controller as their `this`.
 */
import type { NewsIcon } from '@/app/snapshots/news';
import type { TextKey } from '@/localisation/StringTable';
import type { Country } from '@/simulation/countries/Country';
import type { SimulationEvents } from '@/simulation/events';
import { watchWorld } from '../game/watchWorld';
import type { UiController } from './UiController';

interface NewsItem {
  icon: NewsIcon;
  textKey: TextKey;
  actor: Country;
  target?: Country;
  /** The current tick unless given. */
  tick?: number;
}

/** What happens in the world, as items for the news feed. */
export class News {
  followNews(this: UiController): void {
    // Ties the event's name to its payload type, so that partiesOf is checked against the right
    // event. The order in the tuple matters: the first country becomes the initiator and the
    // second the target.
    const report = <Name extends keyof SimulationEvents>(
      name: Name,
      icon: NewsIcon,
      textKey: TextKey,
      partiesOf: (event: SimulationEvents[Name]) => false | [actor: Country, target?: Country, tick?: number],
    ) =>
      watchWorld(this.game.gameProcessor).on(name, (event) => {
        const parties = partiesOf(event);
        if (parties) this.emitNewsMessage({ icon, textKey, actor: parties[0], target: parties[1], tick: parties[2] });
      });

    // A war that comes from a country's restoration is left out. The others carry their own start
    // tick instead of the tick at which the event is handled.
    report('onAddWar', 'atwar', 'newsDeclaredWar', (war) =>
      war.isCountryRestored ? false : [war.attackingCountry, war.defendingCountry, war.warStartTick],
    );
    report('onSignPeace', 'peace', 'newsSignedPeace', (peace) => [peace.country1, peace.country2]);
    report('onCasusBelliFinished', 'casusbelli', 'newsGainedCasusBelli', (cause) => [
      cause.country,
      cause.targetCountry,
    ]);
    report('onAddGuarantee', 'guaranteeing', 'newsGuaranteesIndependence', oneSided);
    report('onRemoveGuarantee', 'guaranteeStopped', 'newsStoppedGuaranteeing', oneSided);
    report('onAddEmbargo', 'embargo', 'newsImposedEmbargo', oneSided);
    report('onRemoveEmbargo', 'embargoEnded', 'newsEndedEmbargo', oneSided);
    report('onAddAlliance', 'alliances', 'newsAlliedWith', made);
    report('onRemoveAlliance', 'allianceBroken', 'newsBrokeAlliance', ended);
    report('onAddNonAggressionPact', 'nonaggression', 'newsSignedNonAggressionPact', made);
    report('onRemoveNonAggressionPact', 'nonaggression', 'newsBrokeNonAggressionPact', ended);
    report('onAddPuppet', 'puppet', 'newsBecamePuppet', puppetry);
    report('onRemovePuppet', 'overlord', 'newsNoLongerPuppet', puppetry);
    report(
      'onDestroyCountry',
      'surrender',
      'newsCountryCapitulated',
      (country) => this.claimHeadline(country) && [country],
    );
    report(
      'onCountryRestored',
      'liberated',
      'newsCountryLiberated',
      (country) => this.claimHeadline(country) && [country],
    );
  }

  /** Whether the fall or the return of this country may be reported now; if so, its cooldown starts. */
  claimHeadline(this: UiController, country: Country): boolean {
    const now = this.game.gameProcessor.gameTickCounter;
    // Nations that a scenario starts without land have not just fallen.
    if (now < 0) return false;
    // The fall and the return share one entry. With a cooldown of 100 ticks, a country that falls
    // at tick 500 and returns at tick 550 gets one headline (50 < 100); a return at tick 600 is
    // told again. A refused headline does not renew the cooldown.
    const last = this.countryCapitulationNewsLastTick.get(country.id);
    if (last !== undefined && now - last < this.countryCapitulationNewsCooldownTicks) return false;
    this.countryCapitulationNewsLastTick.set(country.id, now);
    return true;
  }

  /**
   * Until the power ranking is ready, all news counts as major, since the ranks cannot yet sort
   * it. A given tick of 0 is kept, because `??` replaces just a missing one.
   */
  emitNewsMessage(this: UiController, { icon, textKey, actor, target, tick }: NewsItem): void {
    this.game.$globalEvents.$emit('news-message', {
      icon,
      message: this.strings[textKey],
      tick: tick ?? this.game.gameProcessor.gameTickCounter,
      countryInitiating: this.getCountryUiData(actor),
      countryTargeted: target ? this.getCountryUiData(target) : null,
      isMajorNews: !this.isPowerRankingReady() || this.isMajorNewsCountry(actor) || this.isMajorNewsCountry(target),
    });
  }

  isPowerRankingReady(this: UiController): boolean {
    return this.game.gameProcessor.gameTickCounter > 0 && !this.game.isReconstructingGameState;
  }

  /** The own country, its neighbours on land and the ten strongest. */
  isMajorNewsCountry(this: UiController, country: Country | undefined): boolean {
    if (!country) return false;
    const { ownCountryId, gameProcessor } = this.game;
    // Rank 0 counts as ranked, so the test is `>= 0` and not for truthiness.
    if (country.id === ownCountryId || gameProcessor.globalAi.getCountryPowerRank(country.id) >= 0) return true;
    return ownCountryId !== null && gameProcessor.globalAi.getCountryNeighbourIdSet(ownCountryId).has(country.id);
  }
}

type Parties = false | [actor: Country, target: Country];

/**
 * A silent treaty yields false here, which report takes as nothing to tell; the three functions
 * below do the same.
 */
function oneSided(treaty: SimulationEvents['onAddGuarantee']): Parties {
  return !treaty.isSilent && [treaty.country, treaty.otherCountry];
}

function made(treaty: SimulationEvents['onAddAlliance']): Parties {
  return !treaty.isSilent && [treaty.countryProposing, treaty.countryResponding];
}

function ended(treaty: SimulationEvents['onRemoveAlliance']): Parties {
  return !treaty.isSilent && [treaty.country1, treaty.country2];
}

/**
 * The puppet comes first both when the bond begins and when it ends, so both texts have it as
 * their subject.
 */
function puppetry(bond: SimulationEvents['onAddPuppet']): Parties {
  return !bond.isSilent && [bond.puppetCountry, bond.masterCountry];
}
