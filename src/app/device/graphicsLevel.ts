import { isTouchDevice } from './device';

export const graphicsLevels = ['very_low', 'low', 'medium', 'high', 'auto'] as const;
export type GraphicsLevel = (typeof graphicsLevels)[number];
export type ResolvedGraphicsLevel = Exclude<GraphicsLevel, 'auto'>;

/** Frame caps for touch devices; 0 is none. */
export const maxFpsOptions = [30, 60, 0] as const;
export type MaxFps = (typeof maxFpsOptions)[number];

const SOFTWARE_RENDERER = /swiftshader|llvmpipe|software|basic render/i;
const DEDICATED_RENDERER = /nvidia|geforce|radeon (rx|pro)|apple m\d/i;

/** Shadows, smooth edges and effects that need a filter are drawn only at these levels. */
export const isRichLevel = (level: ResolvedGraphicsLevel) => level === 'medium' || level === 'high';

function rendererNameOf(gl: WebGLRenderingContext | null): string {
  const info = gl?.getExtension('WEBGL_debug_renderer_info');
  return gl && info ? String(gl.getParameter(info.UNMASKED_RENDERER_WEBGL)) : '';
}

export function isDrawnInSoftware(gl: WebGLRenderingContext): boolean {
  return SOFTWARE_RENDERER.test(rendererNameOf(gl));
}

function readRendererName(): string {
  const gl = document.createElement('canvas').getContext('webgl');
  const name = rendererNameOf(gl);
  gl?.getExtension('WEBGL_lose_context')?.loseContext();
  return name;
}

/** The level in force: the chosen one, or for "auto" what the device can be expected to draw smoothly. */
export function resolveGraphicsLevel(chosen: GraphicsLevel): ResolvedGraphicsLevel {
  if (chosen !== 'auto') return chosen;
  if (isTouchDevice()) return 'low';
  const renderer = readRendererName();
  if (SOFTWARE_RENDERER.test(renderer)) return 'low';
  return DEDICATED_RENDERER.test(renderer) ? 'high' : 'medium';
}
