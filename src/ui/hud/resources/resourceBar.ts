/*
 * Mirrors the own country's figures into Vue state and derives the top bar's counters and the open
 * tooltip from it. Each update on the bus is copied field by field, and Vue recomputes what
 * depends on a field that really changed. Opening a tooltip just stores its event and resource; a
 * computed request is built from these and the figures, and a watcher sends it out. Hiding runs
 * over the bus as well, so the stored tooltip is cleared whoever asks for it.
 */
import { defineComponent, markRaw } from 'vue';
import { listenOnBus } from '@/app/components/componentHooks';
import type { TooltipContent, TooltipRequest } from '@/app/snapshots/tooltips';
import { getResourceAmount } from '@/rules/economy/costs';
import type { Country } from '@/simulation/countries/Country';
import { deepEqualsJsonValue } from '@/simulation/foundations/values';
import { modResourceRegistry } from '@/simulation/registries';
import { type CounterKey, listCounters, type ResourceFigures, type TopBarCounter } from './resourceFigures';
import { describeResource } from './resourceTooltips';

const BUILT_IN_RESOURCES: CounterKey[] = [
  'money',
  'supplies',
  'construction',
  'manpower',
  'goods',
  'science',
  'nuclearFuel',
];
const NUCLEAR_BREEDER_REACTORS_TECH_ID = 931;
/**
 * Smaller changes count as none. Otherwise a rounding remainder such as 0.00001 would still get a
 * plus sign in front of a zero.
 */
const SMALLEST_DELTA = 0.0001;

interface ResourceBarState extends ResourceFigures {
  /** The counter whose tooltip is open, and the event that opened it. */
  tooltipData: { event: MouseEvent; resourceType: string } | null;
}

/** The game screen's figures for the top bar. Unchanged figures redraw nothing. */
export const resourceBar = defineComponent({
  data: (): ResourceBarState => ({
    resources: Object.fromEntries(BUILT_IN_RESOURCES.map((name) => [name, { value: 0, delta: 0 }])),
    previousResourceGainLoss: {},
    goodsInternalConsumption: 0,
    goodsExternalConsumption: 0,
    totalSupplyDeficitForFullReinforcement: 0,
    devastation: 0,
    devastationRepairSpeedFraction: 1,
    scienceNeededForNewTech: 0,
    marketAccess: 0,
    hasNuclearBreederReactorsTech: false,
    tooltipData: null,
  }),
  computed: {
    topBarCounters(): TopBarCounter[] {
      // The component's own state has all the fields of ResourceFigures, so it can be handed over
      // as it is.
      return listCounters(this);
    },
    /** Made anew, and so sent again, whenever a figure in it changes. */
    tooltipRequest(): TooltipRequest | null {
      const { tooltipData } = this;
      return tooltipData && { event: tooltipData.event, ...this.getResourceTooltip(tooltipData.resourceType) };
    },
  },
  watch: {
    tooltipRequest(request: TooltipRequest | null) {
      // Watchers run once per batch of changes, so an update that alters ten figures sends one
      // request. Null sends nothing, as the hiding has already been announced.
      if (request) this.$globalEvents.$emit('show-tooltip', request);
    },
  },
  created() {
    listenOnBus({
      'ui-resources-update': this.onResourcesUpdate,
      // A new touch hides all tooltips; the next update must not bring this one back.
      'hide-tooltip': () => {
        this.tooltipData = null;
      },
    });
  },
  methods: {
    onResourcesUpdate({ country, devastation }: { country: Country; devastation: number }) {
      // The clone is what makes this comparison work: the country's record can be changed in
      // place, and a shared reference would then be equal to itself. As markRaw stops Vue from
      // tracking the inside, a change has to arrive as a whole new object.
      if (!deepEqualsJsonValue(this.previousResourceGainLoss, country.previousResourceGainLoss)) {
        this.previousResourceGainLoss = markRaw(structuredClone(country.previousResourceGainLoss));
      }
      // Mod resources are asked for at each update, so one that is registered later is picked up
      // too.
      for (const name of [...BUILT_IN_RESOURCES, ...modResourceRegistry.getResourceNames()])
        this.copyResource(country, name);
      this.goodsInternalConsumption = country.goodsInternalConsumption;
      this.goodsExternalConsumption = country.goodsExternalConsumption;
      this.hasNuclearBreederReactorsTech = country.techsUnlockedIdSet.has(NUCLEAR_BREEDER_REACTORS_TECH_ID);
      this.devastation = devastation;
      this.devastationRepairSpeedFraction = country.devastationRepairSpeedFraction;
      this.totalSupplyDeficitForFullReinforcement = country.totalSupplyDeficitForFullReinforcement;
      this.scienceNeededForNewTech = country.getActualScienceNeededForNewTech();
      this.marketAccess = country.marketAccess;
    },
    copyResource(country: Country, name: string) {
      const total = country.previousResourceGainLoss[name]?.total ?? 0;
      const figures = { value: getResourceAmount(country, name), delta: Math.abs(total) < SMALLEST_DELTA ? 0 : total };
      // Writes into the existing object, so Vue sees a change only where a number differs. Putting
      // a new object in its place would redraw the bar at each update.
      this.resources[name] = Object.assign(this.resources[name] ?? figures, figures);
    },
    // Less than one stored unit counts as empty, and so does a resource without figures.
    isResourceDepleted(key: string): boolean {
      return (this.resources[key]?.value ?? 0) < 1;
    },
    getResourceTooltip(key: string): TooltipContent {
      return describeResource(key, this, this.$strings);
    },
    showTooltip(event: MouseEvent, resourceType: string) {
      this.tooltipData = { event, resourceType };
    },
    hideTooltip() {
      // Does not clear tooltipData directly; the listener above does so when the event comes back.
      this.$globalEvents.$emit('hide-tooltip');
    },
  },
});
