// The tables name land as "POL @ danzig; UKR: Volyn, Rivne": a present-day country's code, narrowed to some of its
// divisions after a colon and to a zone of zones.tsv after an at sign.

import { bestOf } from '../lists';
import type { Division } from '../sources/shapes';
import { parseList } from '../tables';

export interface Claim {
  code: string;
  names: string[];
  zone?: string;
}

/** The part of a division that lies in just these zones. */
export interface Parcel {
  division: Division;
  zones: string[];
}

export function parseTerritory(text: string): Claim[] {
  return parseList(text, ';').map((entry) => {
    const [place = '', zone] = parseList(entry, '@');
    const [code = '', names = ''] = parseList(place, ':');
    return { code, names: parseList(names), zone };
  });
}

export function covers({ code, names, zone }: Claim, { division, zones }: Parcel): boolean {
  if (code !== division.code) return false;
  if (names.length > 0 && !division.names.some((name) => names.includes(name))) return false;
  return zone === undefined || zones.includes(zone);
}

/** Of several claims on a parcel the narrowest wins: a zone beats a name, and a name a whole country. */
export function winningClaim<T extends Claim>(claims: T[], parcel: Parcel): T | undefined {
  return bestOf(
    claims.filter((claim) => covers(claim, parcel)),
    (claim) => (claim.zone ? 2 : 0) + (claim.names.length > 0 ? 1 : 0),
  );
}
