/*
 * Lists the nations that the player can proclaim or release, asks for confirmation and emits the
 * order as a global event. The two store lists are read through one record keyed by kind, which
 * the hover code uses to find its nation again. Hovering stores an id and a button instead of the
 * row, so that the tooltip can be sent anew with current data whenever the lists change. The
 * question itself is shown by the mixed-in message box.
 */
import { defineComponent } from 'vue';
import { textOrDefault } from '@/app/formatting/names';
import type { FormableKind } from '@/app/snapshots/buildMenu';
import type { FormableNationRow } from '@/app/snapshots/CountryUiData';
import { playEffect } from '@/app/sound/sound';
import { fillText } from '@/localisation/placeholders';
import { getMaxPuppetCount } from '@/rules/diplomacy/terms';
import { gameConfig } from '@/simulation/config/gameConfig';
import { CONFIRMING_COLOR, messageBox } from '../../widgets/overlays/messageBox';

interface NationsTabState {
  hoveredNation: { id: number; kind: FormableKind; buttonElement: Element } | null;
  /** What the question in `notification` would cost. */
  devastationPenalty: number;
}

/** The build menu's nations to proclaim and to release. */
export const nationsTab = defineComponent({
  mixins: [messageBox],
  data: (): NationsTabState => ({ hoveredNation: null, devastationPenalty: 0 }),
  computed: {
    nationLists(): Record<FormableKind, FormableNationRow[]> {
      return {
        proclaim: this.$store.state.availableFormableNations,
        puppet: this.$store.state.availableReleasableNations,
      };
    },
    remainingPuppetSlots(): number {
      const own = this.$store.state.ownCountryData;
      // Clamped because a country may hold more puppets than its maximum: 4 puppets with a maximum
      // of 3 give 0 slots, not -1. A missing puppet list counts as empty.
      return Math.max(0, getMaxPuppetCount(own) - (own.puppetCountryIdList?.length ?? 0));
    },
  },
  watch: {
    // The computed record is a new object each time it is worked out, so replacing either store
    // list sets this off.
    nationLists() {
      this.refreshHoveredNationTooltip();
    },
  },
  methods: {
    onFormNationClick({ id, name }: FormableNationRow) {
      playEffect('clickButton');
      // Set before the question is opened, so that the cost belongs to this question. Releasing a
      // nation sets it to 0, or the figure of an earlier proclamation would linger.
      this.devastationPenalty = gameConfig.formableProclaimDevastationPenalty;
      const question = fillText(this.$strings.nationsConfirmProclaimMessage, name);
      this.confirm(textOrDefault('nationsConfirmProclaim'), question, () =>
        this.$globalEvents.$emit('form-nation', id),
      );
    },
    onReleaseNationClick(nation: FormableNationRow) {
      // Returns before the sound is played, because the panel method plays it; the order avoids a
      // double click sound.
      if (gameConfig.creatingCustomPuppetsAllowed) return this.openCustomPuppetPanel(nation);
      playEffect('clickButton');
      this.devastationPenalty = 0;
      const question = fillText(this.$strings.nationsConfirmPuppetMessage, nation.name);
      this.confirm(textOrDefault('nationsConfirmPuppet'), question, () =>
        this.$globalEvents.$emit('establish-formable-puppet', nation.id),
      );
    },
    /** Empty, or filled in with a nation to release. */
    openCustomPuppetPanel(nation?: FormableNationRow) {
      playEffect('clickButton');
      // Without a nation this is undefined and spreads to nothing below, leaving `masterLandColor`
      // as the only field. The flag and the province list are copied so that changes to them in
      // the panel do not reach the store's row.
      const prefill = nation && {
        name: nation.name,
        baseName: nation.baseName,
        adjName: nation.adjName,
        flagData: { ...nation.flagData },
        provinceIds: [...nation.provincesIdList],
        landColor: nation.landColor,
      };
      const masterLandColor = this.$store.state.ownCountryData.landColor;
      this.$globalEvents.$emit('open-custom-puppet-panel', { ...prefill, masterLandColor });
      this.$globalEvents.$emit('close-build-menu');
    },
    // The order is emitted only through the first button's `action`; the cancel button carries
    // none.
    confirm(title: string, message: string, action: () => void) {
      this.showNotification(title, message, [
        { text: textOrDefault('confirmYes'), color: CONFIRMING_COLOR, action },
        { text: textOrDefault('confirmCancel') },
      ]);
    },
    onNationMouseEnter({ currentTarget }: MouseEvent, nation: FormableNationRow, kind: FormableKind) {
      if (!(currentTarget instanceof Element)) return;
      this.hoveredNation = { id: nation.id, kind, buttonElement: currentTarget };
      // A nation without provinces sends no highlight event, but its tooltip is still shown.
      if (nation.provincesIdList.length > 0)
        this.$globalEvents.$emit('highlight-provinces', [...nation.provincesIdList]);
      this.refreshHoveredNationTooltip();
    },
    onNationMouseLeave() {
      this.hoveredNation = null;
      this.$globalEvents.$emit('unhighlight-provinces');
      this.$globalEvents.$emit('hide-build-tooltip');
    },
    /** A nation that drops out of its list under the pointer gets no leave event. */
    refreshHoveredNationTooltip() {
      if (!this.hoveredNation) return;
      const { id, kind, buttonElement } = this.hoveredNation;
      // The search stays within the list of the hovered kind, so a nation found only in the other
      // list counts as gone.
      const nation = this.nationLists[kind].find((row) => row.id === id);
      // Does by hand what the missing leave event would have done: forgets the nation, removes the
      // highlight and hides the tooltip.
      if (!nation) return this.onNationMouseLeave();
      const item = { ...nation, type: 'formableNation', formableKind: kind } as const;
      this.$globalEvents.$emit('show-build-tooltip', { item, buttonElement });
    },
  },
});
