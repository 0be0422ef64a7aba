// When a formable nation may be released as a puppet, or proclaimed.
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import type { IdCollection } from '@/simulation/foundations/IdCollection';
import { detMat } from '@/simulation/maths/detMat';
import type { Province } from '@/simulation/provinces/Province';
import type { FormableCountry } from '@/simulation/scenario/MapConfiguration';

type Provinces = IdCollection<Province>;

/**
 * Differs from canEstablishFormablePuppet only in the share that must be owned, so an option can
 * be shown before it can be used.
 */
export function canShowFormablePuppet(formable: FormableCountry, country: Country, provinces: Provinces): boolean {
  return mayRelease(formable, country) && ownsShare(formable, country, provinces, gameConfig.formablePuppetMinToShow);
}

export function canEstablishFormablePuppet(formable: FormableCountry, country: Country, provinces: Provinces): boolean {
  return mayRelease(formable, country) && ownsShare(formable, country, provinces, gameConfig.formablePuppetMinOwned);
}

/** The country must have started inside the nation, and no larger than it. */
export function canShowFormableProclaim(formable: FormableCountry, country: Country): boolean {
  // A puppet can neither proclaim a nation nor release one.
  if (country.puppetMasterCountry) return false;
  // These are the cores of the start, not present holdings, so conquest does not open a nation to
  // an outsider. Rebels are given the divided country's cores here as well.
  const homeland = country.startingCoreProvinceIdSet;
  const overlap = formable.provincesIdList.filter((id) => homeland.has(id)).length;
  return (
    overlap >= detMat.ceil(homeland.size * gameConfig.formableStartingOverlapMin) &&
    homeland.size <= formable.provincesIdList.length * gameConfig.formableProclaimMaxSizeRatio
  );
}

export function canProclaimFormable(formable: FormableCountry, country: Country, provinces: Provinces): boolean {
  return (
    canShowFormableProclaim(formable, country) &&
    ownsShare(formable, country, provinces, gameConfig.formableProclaimMinOwned)
  );
}

/**
 * A country cannot release the nation that bears its own id.
 */
function mayRelease(formable: FormableCountry, country: Country): boolean {
  return !country.puppetMasterCountry && country.id !== formable.id;
}

function ownsShare(formable: FormableCountry, country: Country, provinces: Provinces, share: number): boolean {
  // Ownership is read as it stands now; an id without a province counts as not owned.
  const owned = formable.coreProvinceIdList.filter((id) => provinces.get(id)?.ownerCountry === country).length;
  // The core provinces owned are held against the full province list, rounded up: 7 provinces at a
  // share of 0.5 need 4. At least one is needed even if the share comes to nothing.
  return owned >= detMat.max(1, detMat.ceil(formable.provincesIdList.length * share));
}
