// Which buttons the diplomacy window offers towards a country, and which of them can be pressed.
import { diplomacyIconUrl, menuIconUrl } from '@/app/assets/iconUrls';
import type { DiplomacyMenuCountry } from '@/app/snapshots/diplomacy';
import { store } from '@/app/store/store';
import type { DiplomacyMenuEntry, DiplomacyMenuVariant } from '@/rules/diplomacy/DiplomacyMenuEntry';
import { getCooldownKey } from '@/rules/diplomacy/history';
import { getDiplomaticActionTimeoutTicks } from '@/rules/diplomacy/terms';

/**
 * What listButtons works out for one menu entry at the moment of the call; cooldowns run on, so it
 * has to be called again as ticks pass.
 */
export interface DiplomacyButton {
  entry: DiplomacyMenuEntry;
  variant: DiplomacyMenuVariant;
  isDisabled: boolean;
  icon: string | undefined;
}

/**
 * Looked up by the label of the active variant, so the two sides of a toggled entry can differ. A
 * label that is not listed gives an undefined icon.
 */
const ICON_BY_LABEL: Record<string, string> = {
  diplomacyDeclareWar: diplomacyIconUrl('atwar'),
  diplomacyOfferPeace: diplomacyIconUrl('peace'),
  diplomacyCreateWarJustification: diplomacyIconUrl('casusbelli'),
  diplomacyDeclareEmbargo: diplomacyIconUrl('embargo'),
  diplomacyOfferEndEmbargo: diplomacyIconUrl('embargoEnded'),
  diplomacyReleasePuppet: diplomacyIconUrl('liberated'),
  diplomacyOfferAlliance: diplomacyIconUrl('alliances'),
  diplomacyBreakAlliance: diplomacyIconUrl('allianceBroken'),
  diplomacyOfferNonAggressionPact: diplomacyIconUrl('nonaggression'),
  diplomacyBreakNonAggressionPact: diplomacyIconUrl('nonaggression'),
  diplomacyGuaranteeIndependence: diplomacyIconUrl('guaranteeing'),
  diplomacyStopGuaranteeing: diplomacyIconUrl('guaranteeStopped'),
  diplomacySendResources: menuIconUrl('money'),
  diplomacySendVolunteers: diplomacyIconUrl('sendingVolunteers'),
  diplomacyRevokeVolunteers: diplomacyIconUrl('receivingVolunteers'),
  diplomacyTransferProvinces: menuIconUrl('map'),
};

function isDiplomaticActionOnTimeout(actionTypeId: number, countryId: number): boolean {
  const lastTick = store.state.ownlastDiplomaticActionTimes.get(getCooldownKey(actionTypeId, countryId));
  // Compared with undefined because an action in tick 0 has a cooldown too.
  if (lastTick === undefined) return false;
  // The button opens on the very tick when the timeout is reached: with 6000 ticks and an action
  // at 0, it is shut at 5999 and free at 6000.
  return store.state.gameTickCounter - lastTick < getDiplomaticActionTimeoutTicks(actionTypeId);
}

/**
 * A running cooldown settles it; the variant's own check is asked just when no cooldown holds, and
 * a variant without such a check can be pressed.
 */
function isEntryButtonDisabled(variant: DiplomacyMenuVariant, country: DiplomacyMenuCountry): boolean {
  const { hasCooldown, actionTypeId } = variant;
  if (hasCooldown && actionTypeId && isDiplomaticActionOnTimeout(actionTypeId, country.id)) return true;
  return variant.isDisabled?.(store, country.id, country) ?? false;
}

function getActiveVariant(entry: DiplomacyMenuEntry, countryId: number): DiplomacyMenuVariant {
  return entry.toggled && entry.isToggled?.(store, countryId) ? entry.toggled : entry.primary;
}

export function listButtons(country: DiplomacyMenuCountry): DiplomacyButton[] {
  return country.menuEntries
    .filter((entry) => entry.shouldShow?.(store, country.id) ?? true)
    .map((entry) => {
      // Chosen first, since cooldown, disabling and icon all belong to the variant and not to the
      // entry.
      const variant = getActiveVariant(entry, country.id);
      return {
        entry,
        variant,
        isDisabled: isEntryButtonDisabled(variant, country),
        icon: ICON_BY_LABEL[variant.labelKey],
      };
    });
}
