import { Battle } from './Battle';

/** Land units attacking across a border, or from the sea. */
export class LandBattle extends Battle {}
