import { Container, type Filter } from 'pixi.js';
import { include } from '@/simulation/foundations/include';
import type { ClientGame } from '../game/ClientGame';
import { LayerItemContainer } from '../map/LayerItemContainer';
import { AtomicBlasts } from './AtomicBlasts';
import { Borders } from './borders';
import { BuildPreview } from './buildPreview';
import { CountryContainer, countryZIndex, IMPASSABLE_ID, NO_COUNTRY_ID } from './CountryContainer';
import { CountryOutlineFilter } from './CountryOutlineFilter';
import { Colouring } from './colouring';
import { CountryLabels } from './countryLabels';
import { Milestones } from './milestones';
import { ProvinceTinter } from './ProvinceTinter';
import { PuppetPreview } from './PuppetPreview';
import { tints } from './provinceColors';
import { Territories } from './territories';
import { WorldReactions } from './worldReactions';
import { ZoomDetail } from './ZoomDetail';

/** What the player has painted for a transfer of provinces. */
export interface ProvinceTransferSelection {
  active: boolean;
  targetCountryId: number | null;
  provinceIds: Set<number>;
  /** Own provinces that may not go to the target. */
  blockedProvinceIds: Set<number>;
  maxProvinceCount: number;
}

const HIGHLIGHT = { thickness: 6, quality: 0.4 };

export interface CountryController
  extends Territories,
    Colouring,
    Borders,
    CountryLabels,
    BuildPreview,
    WorldReactions,
    Milestones {}

/** The country layer of the map: who owns what, in which colour, within which border and under which name. */
export class CountryController {
  readonly COUNTRY_CONTAINERS: LayerItemContainer<CountryContainer>;
  readonly noCountryContainer = new CountryContainer(NO_COUNTRY_ID, countryZIndex.unowned);
  readonly impassableCountryContainer = new CountryContainer(IMPASSABLE_ID, countryZIndex.unowned);
  /** Every province is to be sorted into its container again in the next frame. */
  countryContainersDirty = true;

  borderFilter: CountryOutlineFilter | null = null;
  glowFilter: Filter | null = null;
  borderFilterOwnCountryOnly = false;
  readonly highlightFilter = new CountryOutlineFilter({ ...HIGHLIGHT, color: 0xdddd00 });
  readonly ownHighlightFilter = new CountryOutlineFilter({ ...HIGHLIGHT, color: 0xdddddd });
  highlightedCountryContainer: CountryContainer | null = null;
  ownHighlightedCountryContainer: CountryContainer | null = null;

  /** Countries whose names wait to be fitted anew, longest waiting first. */
  readonly _dirtyLabelCountryIds = new Set<number>();
  readonly buildCostSpritesContainer = new Container();
  /** What the build preview says now. */
  buildPreviewWording = '';
  /** The world has ticked since the interface was last told the own country's state. */
  isOwnCountryReportDue = false;
  /** Prices or the own country's means have changed since then. */
  areBuildCostsStale = false;

  readonly greyTint = tints.grey;
  readonly provinceTransferSelection: ProvinceTransferSelection = {
    active: false,
    targetCountryId: null,
    provinceIds: new Set(),
    blockedProvinceIds: new Set(),
    maxProvinceCount: 0,
  };
  readonly puppetPreview: PuppetPreview;
  readonly zoomDetail: ZoomDetail;
  readonly atomicBlasts: AtomicBlasts;
  private readonly tinter: ProvinceTinter;

  /** Counted when the player's game starts. Each milestone is reported once. */
  playerStartingProvinceCount = 0;
  totalOwnableProvinces = 0;
  hasTracked50PercentOccupation = false;
  hasTrackedGameLost = false;

  constructor(readonly game: ClientGame) {
    this.COUNTRY_CONTAINERS = new LayerItemContainer(game.countriesContainer);
    this.COUNTRY_CONTAINERS.add(this.noCountryContainer);
    this.COUNTRY_CONTAINERS.add(this.impassableCountryContainer);
    this.puppetPreview = new PuppetPreview(this);
    this.zoomDetail = new ZoomDetail(game);
    this.atomicBlasts = new AtomicBlasts(game);
    this.tinter = new ProvinceTinter(this);
    game.buildingPriceDisplayContainer.addChild(this.buildCostSpritesContainer);
    this.subscribeToWorld();
  }

  update(): void {
    this.updateCountryContainers();
    this.refitWaitingLabels();
    this.refreshProvinceTint();
    this.zoomDetail.update();
    this.updateBorderFilter();
    this.updateAtomicBombBlackScreen();
    this.reportOwnCountry();
  }

  refreshProvinceTint(): void {
    this.tinter.refreshProvinceTint();
  }

  updateAtomicBombBlackScreen(): void {
    this.atomicBlasts.updateAtomicBombBlackScreen();
  }

  /** Has every province coloured anew in the next frame. Nothing else sets a province's tint. */
  markProvinceTintDirty(): void {
    this.tinter.provinceTintDirty = true;
  }
}

include(CountryController, Territories, Colouring, Borders, CountryLabels, BuildPreview, WorldReactions, Milestones);
