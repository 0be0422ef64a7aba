// @vitest-environment happy-dom
import { flushPromises } from '@vue/test-utils';
import { expect, it } from 'vitest';
import { provinceAt, testCountryIds } from '@/simulation/testing/testMap';
import { press, pressEscape, tell, textsOf } from '../../testing/screen';
import { completeScenario, openEditor } from '../testing/openEditor';

const { A, B } = testCountryIds;

it('hands the form only the kind of click that it waits for, and nothing after Escape', async () => {
  const events = [{ name: 'works', effects: [{ type: 'addBuilding', countryId: A, buildingType: 'fort' }] }];
  const { screen, editor } = await openEditor(completeScenario({ events }));
  editor.switchRightTab('events');
  editor.switchTab('scenario');
  await flushPromises();
  await screen.get('.event_card').trigger('click');
  await flushPromises();
  const clickProvince = (column: number) =>
    tell('canvas-map-editor-select-province', { provinceId: provinceAt(column, 0), provinceName: null });
  const hint = () => textsOf(screen, '.diplo_picking_overlay > span');

  await screen.get('.event_row .country_pick_map_button').trigger('click');
  await clickProvince(0);
  expect(hint()).toEqual(['Click a country on the map to select']);
  await tell('cavas-map-editor-select-country', B);

  await press(screen, 'Random province');
  await tell('cavas-map-editor-select-country', A);
  expect(hint()).toEqual(['Click a province on the map to select']);
  await clickProvince(1);

  await screen.get('.event_province_button').trigger('click');
  pressEscape();
  await clickProvince(2);
  expect(hint()).toEqual([]);
  await press(screen, 'Update Event');
  expect(editor.events[0]?.effects).toMatchObject([{ countryId: B, provinceId: provinceAt(1, 0) }]);
});
