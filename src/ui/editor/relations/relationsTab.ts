/*
 * Holds the form that adds a starting relation and the sorted lists of those that exist. The two
 * chosen ids become a pair of sides, or null while the choice is incomplete, and adding depends on
 * that pair. The component itself is passed as the set of lists, so it must carry an array under
 * each list name. Adding and removing change those arrays in place, and the sections are derived
 * from them.
 */
import { defineComponent } from 'vue';
import { closeOnEscape } from '@/app/components/componentHooks';
import { playEffect } from '@/app/sound/sound';
import { editorState } from '../editorState';
import { findCountry } from '../selectableCountries';
import { sortedByText } from '../sortedByText';
import {
  RELATION_KINDS,
  type RelationKey,
  type RelationKind,
  type RelationListName,
  type Sides,
} from './relationKinds';

export type RelationSide = 'A' | 'B';

export interface RelationSection {
  kind: RelationKind;
  /** `index` is the relation's place in the scenario's own list. */
  rows: { sides: Sides; index: number }[];
}

interface RelationsTabState {
  diploCountryA: number | null;
  diploCountryB: number | null;
  diploAction: RelationKey;
  diploAddError: string;
  /** The side for which the map waits for a click. */
  diploPickingCountry: RelationSide | null;
}

/** The relations with which the scenario starts. The map never hears of them. */
export const relationsTab = defineComponent({
  mixins: [editorState],
  data: (): RelationsTabState => ({
    diploCountryA: null,
    diploCountryB: null,
    diploAction: 'war',
    diploAddError: '',
    diploPickingCountry: null,
  }),
  computed: {
    /** Null until two different countries of the scenario are chosen. */
    wantedSides(): Sides | null {
      // An id that is no longer among the countries finds nothing, so that side counts as not
      // chosen.
      const [a, b] = [this.diploCountryA, this.diploCountryB].map((id) => findCountry(this.countries, id));
      return a && b && a !== b ? [a.id, b.id] : null;
    },
    canAddDiploRelation(): boolean {
      return this.wantedSides !== null;
    },
    relationSections(): RelationSection[] {
      const sections = Object.values(RELATION_KINDS).map((kind) => {
        // The index is noted before sorting, because removal needs the place in the unsorted list.
        const rows = kind.sidesIn(this).map((sides, index) => ({ sides, index }));
        // Sorted by the second name, then by the first. The sort is stable, so rows with the same
        // first country stay ordered by their second.
        const bySecond = sortedByText(rows, ({ sides }) => this.countryName(sides[1]));
        return { kind, rows: sortedByText(bySecond, ({ sides }) => this.countryName(sides[0])) };
      });
      return sections.filter(({ rows }) => rows.length > 0);
    },
  },
  created() {
    closeOnEscape('diplo-pick', () => this.diploPickingCountry !== null, this.cancelRelationPick);
  },
  methods: {
    addDiploRelation() {
      const wanted = this.wantedSides;
      if (!wanted) return;
      const kind = RELATION_KINDS[this.diploAction];
      // Looks at relations of the chosen kind alone; other kinds do not stand in the way.
      const isRefused = kind.sidesIn(this).some((existing) => kind.excludes(existing, wanted));
      // An accepted relation also clears the message of an earlier refusal.
      this.diploAddError = isRefused ? this.$strings[kind.refusal] : '';
      if (isRefused) return;
      kind.append(this, wanted);
      // After a refusal the countries stay chosen, so that one of them can be changed. The chosen
      // kind stays in both cases.
      this.diploCountryA = null;
      this.diploCountryB = null;
    },
    removeDiploRelation(list: RelationListName, index: number) {
      playEffect('clickButtonClose');
      this[list].splice(index, 1);
    },
    setRelationSide(side: RelationSide, countryId: number) {
      this[`diploCountry${side}`] = countryId;
      this.diploPickingCountry = null;
    },
    startPickingCountry(side: RelationSide) {
      playEffect('clickButton');
      this.diploPickingCountry = side;
    },
    cancelRelationPick() {
      playEffect('clickButtonClose');
      this.diploPickingCountry = null;
    },
  },
});
