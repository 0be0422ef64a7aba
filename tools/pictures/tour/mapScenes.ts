// What is drawn on the map cannot be measured: these scenes are for their pictures.
import { lookAt, waitForCountryNames, waitOnMap } from '../../../e2e/support/game';
import { stopRendering } from '../../../e2e/support/sparingDrawing';
import { inTurn, type Step, scene, worded } from './steps';

/** The words of a build order's preview, all on one plate. */
const writePreview: Step = (page) =>
  page.evaluate(() => {
    const { clientGame, store } = window.kestrovaTest;
    const { countryController } = clientGame;
    const lines = (['maxLevelBuilt', 'tooltipPlusRange', 'tooltipMinusRange', 'tooltipExtends'] as const).map(
      (key) => ({ texture: 'buildingIcons128px/airUnits', text: store.state.localizedStrings[key], isNegative: false }),
    );
    countryController.updateBuildProvinceItemPrice = () => {};
    clientGame.buildingPriceDisplayContainer.visible = true;
    countryController.writeBuildPreview(lines);
    countryController.buildCostSpritesContainer.position.set(innerWidth / 6, innerHeight / 2);
  });

export const mapScenes = [
  worded(
    scene('map', (page) => lookAt(page, { x: 8700, y: 2100 }, 0.22), waitForCountryNames, writePreview, waitOnMap),
  ),
];

/** The map is slow to draw and to name, and the panels do not need it. */
export const stopDrawing = inTurn(stopRendering, (page) =>
  page.evaluate(() => {
    const { renderer, countryController, ticker } = window.kestrovaTest.clientGame;
    ticker.maxFPS = ticker.minFPS;
    renderer.canvas.style.visibility = 'hidden';
    countryController.refitWaitingLabels = () => {};
  }),
);
