/*
 * Builds a heavy scene of fixed size in a running game, by changing the game's own objects inside
 * the page. The old units go first, then the new ones are spread over the owned provinces, and
 * only then are groups and visibility worked out, since both depend on the units. A callback on
 * the ticker keeps the scene moving from then on.
 */
import type { Page } from 'playwright-core';
import { clearTheField } from '../../e2e/support/forces';
import { countryIds, waitOnMap } from '../../e2e/support/game';

const UNIT_COUNT = 3000;
const TYPES = ['infantry', 'artillery', 'tank', 'fighter', 'motorized'];

/**
 * Fills the world with units, each with a label of its own, and lifts the fog from all of them. With every frame a
 * third of them advance and a tick is announced, without the ticks' own work.
 */
export async function crowdTheWorld(page: Page): Promise<void> {
  const count = await page.evaluate(() => window.kestrovaTest.clientGame.gameProcessor.UNITS.getCount());
  // A world that already has this many units is taken as crowded. A second pass would add another
  // callback to the ticker and move the units twice per frame.
  if (count === UNIT_COUNT) return;
  await clearTheField(page);
  await page.evaluate(
    ({ unitCount, types, ownId }) => {
      const { gameProcessor: world, unitController, ticker, PROVINCE_SPRITES } = window.kestrovaTest.clientGame;
      const land = [...world.PROVINCES].filter((province) => province.ownerCountry);
      for (let index = 0; index < unitCount; index++) {
        const province = land[index % land.length]!;
        // Each further round over the provinces shifts the types by two, so units that share a
        // province can differ. With 1,000 provinces the first gets infantry, tank and motorized.
        const type = types[(index + Math.floor(index / land.length) * 2) % types.length]!;
        const ownerCountryId = province.ownerCountry?.id ?? ownId;
        world.addNewUnit({ type, ownerCountryId, currentProvinceId: province.id });
      }
      const marching = [...world.UNITS].filter((_, index) => index % 3 === 0);
      for (const unit of marching) {
        unit.targetPath = unit.currentProvince.connectingProvinces.slice(0, 1);
        unit.targetProvince = unit.targetPath[0] ?? null;
      }
      unitController.regroupMarkedUnits();
      unitController.processVisibilityUpdates();
      for (const graphics of PROVINCE_SPRITES) graphics.onFogOfWarVisible();
      ticker.add(() => {
        for (const unit of marching) {
          const whole = unit.getTravelProgressToComplete();
          // A twentieth of the way per frame, starting over at the end, so the units keep moving
          // without ever arriving.
          unit.travelProgress = (unit.travelProgress + whole / 20) % whole;
        }
        unitController.labelsNeedDataRefresh = true;
      });
    },
    { unitCount: UNIT_COUNT, types: TYPES, ownId: countryIds.france },
  );
  await waitOnMap(page);
}
