/*
 * Turns the editor's country events into changes of the simulated countries, and shows or hides
 * formable nations. Most handlers go through one helper that finds the country by id, changes it
 * and marks the map's tint for redrawing. Showing a formable nation first saves the state of all
 * passable land and then hands over its territory; hiding it reads that territory back before the
 * saved state returns. The saved state lives on the input manager, where the paint mode reads it
 * too.
 */
import type { BusEvents } from '@/app/bus/bus';
import type { Territory } from '@/app/snapshots/editor';
import type { Country } from '@/simulation/countries/Country';
import { applyState, setOwner, stateOf, territoryOf } from './provinceState';
import type { ScenarioEditorInputManager } from './ScenarioEditorInputManager';

/** Countries come, change and go. A formable nation is a country too, which owns land only while it is shown. */
export class CountryEdits {
  listenToCountryEdits(this: ScenarioEditorInputManager): void {
    const { gameProcessor, countryController, editorFormableCountryIds, $store, $globalEvents } = this.game;
    // An id without a country skips the change but still marks the tint, which costs no more than
    // a redraw.
    const edit = (countryId: number, change: (country: Country) => void) => {
      const country = gameProcessor.COUNTRIES.get(countryId);
      if (country) change(country);
      countryController.markProvinceTintDirty();
    };
    const create = (isFormable: boolean, ...[record, onCreated]: BusEvents['editor-create-country']) => {
      const country = gameProcessor.addNewCountry(record);
      // The id is taken from the country just made, so it can be noted as formable only after the
      // creation. That set is what keeps formable nations out of the lists of real countries and
      // out of the export.
      if (isFormable) editorFormableCountryIds.add(country.id);
      onCreated(country.toEditorData(record, $store.state.localizedStrings));
    };
    const destroy = ({ countryId }: { countryId: number }) => {
      // Deleting an id that is not in the set does nothing, so one handler serves both real and
      // formable countries.
      editorFormableCountryIds.delete(countryId);
      edit(countryId, (country) => gameProcessor.destroyCountry(country));
    };
    $globalEvents.$onEach({
      'editor-create-country': (...founding) => create(false, ...founding),
      'editor-create-formable-country': (...founding) => create(true, ...founding),
      'editor-delete-country': destroy,
      'editor-delete-formable-country': destroy,
      'editor-update-country-name': ({ countryId, ...names }) =>
        edit(countryId, (country) => {
          // `names` is everything in the event but the id, so a field that was not sent keeps its
          // value.
          Object.assign(country, names);
          // A name typed by hand no longer matches a key into the string tables. An event without
          // a name leaves the key alone.
          if (names.name !== undefined) country.nameKey = null;
          countryController.updateCountryLabel(countryId);
        }),
      'editor-update-country-color': ({ countryId, landColor }) =>
        edit(countryId, (country) => country.setLandColor(landColor)),
      'editor-update-country-flag': ({ countryId, flagData }) =>
        edit(countryId, (country) => {
          country.flagData = { ...flagData };
        }),
      'editor-activate-formable': ({ countryId, ...territory }) =>
        edit(countryId, (formable) => this.activateFormable(formable, territory)),
      'editor-deactivate-formable': ({ countryId }, answer) => answer(this.deactivateFormable(countryId)),
    });
  }

  activateFormable(this: ScenarioEditorInputManager, formable: Country, territory: Territory): void {
    const { gameProcessor } = this.game;
    const land = [...gameProcessor.PROVINCES].filter((province) => province.isPassableLand);
    // This has to happen before the first setOwner below, or the snapshot would already show the
    // formable nation's land as its own.
    this.savedWorldState = new Map(land.map((province) => [province, stateOf(province)]));
    // The same filter as for the snapshot, so that every province changed below has a saved state
    // to go back to.
    const landOf = (ids: number[]) => gameProcessor.findProvinces(ids).filter((province) => province.isPassableLand);
    for (const province of landOf(territory.provincesIdList)) setOwner(province, formable);
    for (const province of landOf(territory.coreProvinceIdList)) formable.addCoreProvince(province);
  }

  /** Brings the real world back, and returns what the nation had. */
  deactivateFormable(this: ScenarioEditorInputManager, countryId: number): Territory {
    // Read first: applying the saved states takes the land and cores away from the nation, and the
    // lists would then miss what was painted while it was shown.
    const territory = territoryOf(this.game.gameProcessor.COUNTRIES.get(countryId));
    for (const [province, state] of this.savedWorldState ?? []) applyState(province, state);
    this.savedWorldState = null;
    this.game.countryController.markProvinceTintDirty();
    return territory;
  }
}
