import {
  Color,
  defaultFilterVert,
  Filter,
  type FilterSystem,
  GlProgram,
  type RenderSurface,
  type Texture,
  UniformGroup,
} from 'pixi.js';

export interface CountryOutlineOptions {
  /** Width of the band, in screen pixels. */
  thickness?: number;
  color?: number;
  alpha?: number;
  /** A hundredth of the number of samples around the circle; fixed for the filter's life. */
  quality?: number;
  /** Draws the band alone, without the content. */
  knockout?: boolean;
}

const SAMPLES_AT_FULL_QUALITY = 100;
/** Around a small circle many samples fall on one pixel, and every third of them gives the same picture. */
const SPARSE_STRIDE = 3;

/** Paints a band of colour around everything that a container draws. */
export class CountryOutlineFilter extends Filter {
  private readonly texelThickness: Float32Array;

  constructor({ thickness = 1, color = 0, alpha = 1, quality = 0.1, knockout = false }: CountryOutlineOptions = {}) {
    const texelThickness = new Float32Array(2);
    super({
      glProgram: GlProgram.from({ name: 'outline-filter', vertex: defaultFilterVert, fragment: fragment(quality) }),
      resolution: 'inherit',
      antialias: 'inherit',
      resources: {
        outlineUniforms: new UniformGroup({
          uThickness: { value: texelThickness, type: 'vec2<f32>' },
          uColor: { value: new Float32Array(new Color(color).toRgbArray()), type: 'vec3<f32>' },
          uAlpha: { value: alpha, type: 'f32' },
          uKnockout: { value: knockout ? 1 : 0, type: 'f32' },
        }),
      },
    });
    this.texelThickness = texelThickness;
    this.thickness = thickness;
  }

  /** The band lies outside the content, so the filtered area is wider by exactly its thickness. */
  get thickness(): number {
    return this.padding;
  }

  set thickness(pixels: number) {
    this.padding = pixels;
  }

  override apply(filterSystem: FilterSystem, input: Texture, output: RenderSurface, clear: boolean): void {
    this.texelThickness[0] = this.thickness / input.source.width;
    this.texelThickness[1] = this.thickness / input.source.height;
    filterSystem.applyFilter(this, input, output, clear);
  }
}

function fragment(quality: number): string {
  const sampleCount = Math.max(Math.round(quality * SAMPLES_AT_FULL_QUALITY), 1);
  const samples = Array.from({ length: sampleCount }, (_, index) => {
    const angle = (2 * Math.PI * index) / sampleCount;
    return `strength = max(strength, alphaAt(vec2(${Math.cos(angle).toFixed(7)}, ${Math.sin(angle).toFixed(7)})));`;
  });
  const sparse = samples.filter((_, index) => index % SPARSE_STRIDE === 0);
  const between = samples.filter((_, index) => index % SPARSE_STRIDE !== 0);
  /** Up to this radius the sparse samples lie no more than a pixel apart. */
  const sparseRadius = sparse.length / (2 * Math.PI);
  return `#version 300 es
    precision highp float;
    in vec2 vTextureCoord;
    out vec4 finalColor;
    uniform sampler2D uTexture;
    uniform vec4 uInputPixel;
    uniform vec4 uInputClamp;
    uniform vec2 uThickness;
    uniform vec3 uColor;
    uniform float uAlpha;
    uniform float uKnockout;

    float alphaAt(vec2 direction) {
      return textureLod(uTexture, clamp(vTextureCoord + uThickness * direction, uInputClamp.xy, uInputClamp.zw), 0.0).a;
    }

    void main() {
      vec4 content = texture(uTexture, vTextureCoord);
      float strength = 0.0;
      if (content.a < 1.0 && uThickness.x > 0.0) {
        ${sparse.join('\n')}
        if (strength < 1.0 && uThickness.x * uInputPixel.x > ${sparseRadius.toFixed(2)}) {
          ${between.join('\n')}
        }
      }
      float outline = uAlpha * strength * (1.0 - content.a);
      finalColor = content * (1.0 - uKnockout) + vec4(uColor * outline, outline);
    }`;
}
