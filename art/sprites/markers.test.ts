/*
 * Renders the unit label, reads the grey of the field behind the type symbol, and checks that each
 * symbol tint contrasts enough with each plate tint darkened by that grey.
 */
import { expect, it } from 'vitest';
import { ICON_TINTS, TINTS } from '@/client/units/labelTints';
import { channelsOf, darkenColorByAmount } from '@/simulation/maths/colorUtils';
import { present } from '@/simulation/testing/testWorld';
import { markers } from './markers';

function luminanceOf(colour: number): number {
  const [r = 0, g = 0, b = 0] = channelsOf(colour).map((channel) => ((channel / 255 + 0.055) / 1.055) ** 2.4);
  return 0.2126 * r + 0.7152 * g + 0.0722 * b;
}

it('sets every type symbol off from its plate by a contrast of 3 or more', async () => {
  const picture = await present(markers.unitLabel).draw();
  // The sampled pixel must lie inside the dark field. One channel is enough because the field is a
  // neutral grey.
  const [grey = 0] = await picture.extract({ left: 37, top: 10, width: 1, height: 1 }).raw().toBuffer();
  const contrasts = Object.values(TINTS).flatMap(({ plate, icon }) => {
    const field = luminanceOf(darkenColorByAmount(plate, grey / 255));
    return [icon, ...Object.values(ICON_TINTS)].map((symbol) => (luminanceOf(symbol) + 0.05) / (field + 0.05));
  });
  expect(Math.min(...contrasts)).toBeGreaterThan(3);
});
