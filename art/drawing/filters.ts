import { define, element, rect, type Svg } from './svg';

/** The outline of every icon and model. */
export const INK = '#14171a';

/** A shape's own box leaves out its strokes, and is empty for a straight line: hence the fixed region. */
const REGION = { filterUnits: 'userSpaceOnUse', x: -4000, y: -4000, width: 12000, height: 12000 };

function filter(...steps: string[]): (...body: Svg[]) => Svg {
  const reference = define('filter', REGION, ...steps);
  return (...body) => element('g', { filter: reference }, ...body);
}

const merge = (...layers: string[]) =>
  `<feMerge>${layers.map((name) => `<feMergeNode in="${name}"/>`).join('')}</feMerge>`;

const tinted = (shape: string, colour: string, opacity: number, result: string) =>
  `<feFlood flood-color="${colour}" flood-opacity="${opacity}"/><feComposite in2="${shape}" operator="in" result="${result}"/>`;

/** The rim of the shape that a copy moved by (dx, dy) leaves uncovered. */
const rim = (dx: number, dy: number, softness: number) =>
  `<feOffset in="SourceAlpha" dx="${dx}" dy="${dy}"/><feGaussianBlur stdDeviation="${softness}" result="moved"/>
   <feComposite in="SourceAlpha" in2="moved" operator="out" result="rim"/>`;

const outline = (width: number) =>
  `<feGaussianBlur in="SourceAlpha" stdDeviation="${width * 0.62}"/>
   <feComponentTransfer result="grown"><feFuncA type="linear" slope="14" intercept="-0.35"/></feComponentTransfer>
   ${tinted('grown', INK, 1, 'outline')}`;

const noise = (frequency: number | string, seed: number, octaves: number) =>
  `<feTurbulence type="fractalNoise" baseFrequency="${frequency}" numOctaves="${octaves}" seed="${seed}" result="noise"/>`;

export const blur = (amount: number, ...body: Svg[]) => filter(`<feGaussianBlur stdDeviation="${amount}"/>`)(...body);

/** Everything in one colour, whatever colours it had. */
export const silhouette = (colour: string, ...body: Svg[]) =>
  filter(tinted('SourceAlpha', colour, 1, 'shape'))(...body);

/** A dark line around the drawing, which also fills its narrow gaps. */
export const outlined = (width: number, ...body: Svg[]) =>
  filter(outline(width), merge('outline', 'SourceGraphic'))(...body);

/** The look of an icon: a flat fill, one darker shade along the lower right, a dark outline. */
export const inked = filter(
  outline(4.5),
  rim(-2, -3.5, 0.3),
  tinted('rim', '#1a1408', 0.26, 'shade'),
  merge('outline', 'SourceGraphic', 'shade'),
);

/** Lifts a part off what lies under it: a lit edge, a shaded edge and a soft shadow, all by its height. */
export const raised = (height: number, ...body: Svg[]) =>
  filter(
    `<feGaussianBlur in="SourceAlpha" stdDeviation="${height * 0.7}"/><feOffset dy="${height * 0.45}" result="cast"/>`,
    tinted('cast', '#000', 0.55, 'shadow'),
    rim(0, -height * 0.7, height * 0.6),
    tinted('rim', '#000', 0.34, 'shade'),
    rim(0, height * 0.55, height * 0.25),
    tinted('rim', '#fffbe6', 0.45, 'light'),
    merge('shadow', 'SourceGraphic', 'shade', 'light'),
  )(...body);

/** Frays the edges of a drawing, as of smoke, foam or burnt ground. */
export const ragged = (amount: number, frequency: number, seed: number, ...body: Svg[]) =>
  filter(
    noise(frequency, seed, 4),
    `<feDisplacementMap in="SourceGraphic" in2="noise" scale="${amount}" xChannelSelector="R" yChannelSelector="G"/>`,
  )(...body);

export interface Stains {
  colour: string;
  /** Blotches a pixel; two numbers, across and down, give streaks. */
  frequency: number | string;
  opacity: number;
  seed?: number;
  /** Above 10 the stains get hard edges, as of camouflage. */
  contrast?: number;
}

function stains({ colour, frequency, opacity, seed = 1, contrast = 3 }: Stains): string {
  const alphaFromRed = `0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 ${contrast} 0 0 0 ${0.4 - contrast / 2}`;
  return `${noise(frequency, seed, contrast > 10 ? 1 : 4)}<feColorMatrix values="${alphaFromRed}" result="patches"/>${tinted('patches', colour, opacity, 'stains')}`;
}

/** The drawing with stains on it. */
export const stained = (look: Stains, ...body: Svg[]) =>
  filter(stains(look), '<feComposite in="stains" in2="SourceGraphic" operator="atop"/>')(...body);

/** A whole sheet of stains, to lay over a picture. */
export function grain(width: number, height: number, look: Stains): Svg {
  return element(
    'g',
    { filter: define('filter', { x: 0, y: 0, width: 1, height: 1 }, stains(look)) },
    rect(0, 0, width, height),
  );
}
