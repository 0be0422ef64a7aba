// The pictures that mods bring. They are noted here while the mods load, and packed when a game loads.

/** Filled when a game has loaded; it stays null for a picture that could not be had. */
export interface TextureHandle {
  texture: unknown;
}

export interface QueuedImage {
  url: string;
  /** A frame's name in the sprite sheet, or a handle. */
  target: string | TextureHandle;
  /** The edge of the square to which it is drawn; null keeps its own size. */
  size: number | null;
}

const MENU_ICON_SIZE = 128;
const LABEL_ICON_SIZE = 76;

/** Models that only a mod can use, so other games do not hold them in memory. */
export const spareModels = ['uboat', 'p38_fighter', 'b-17_strategic', 'f22fighter6', 'f16fighter6'];
export const spareModelUrl = (model: string) => `assets/sprites/sheetSprites/modelSprites/${model}.png`;

const imageQueue: QueuedImage[] = [];
const iconUrls = new Map<string, string>();
const resourceIconUrls = new Map<string, string>();
const spriteClasses = new Map<string, unknown>();

/** Once the mods have loaded: a unit of theirs may go by the same name. */
export function queueSpareModels(): void {
  for (const model of spareModels) {
    const target = `modelSprites/${model}`;
    if (imageQueue.some((image) => image.target === target)) continue;
    imageQueue.push({ url: spareModelUrl(model), target, size: null });
  }
}

export function queueUnitImages(value: string, modelSpriteUrl: string, iconUrl: string): void {
  imageQueue.push({ url: modelSpriteUrl, target: `modelSprites/${value}`, size: null });
  queueBuildingIcon(value, iconUrl);
  imageQueue.push({ url: iconUrl, target: `unitLabelIcons76px/${value}`, size: LABEL_ICON_SIZE });
}

export function queueBuildingIcon(value: string, url: string): void {
  iconUrls.set(value, url);
  imageQueue.push({ url, target: `buildingIcons128px/${value}`, size: MENU_ICON_SIZE });
}

export function queueResourceIcon(resourceName: string, url: string): void {
  resourceIconUrls.set(resourceName, url);
  imageQueue.push({ url, target: `resourceIcons/${resourceName}`, size: MENU_ICON_SIZE });
}

export function registerTextureHandle(url: string): TextureHandle {
  const handle = { texture: null };
  imageQueue.push({ url, target: handle, size: null });
  return handle;
}

export function setUnitSpriteClass(unitType: string, spriteClass: unknown): void {
  spriteClasses.set(unitType, spriteClass);
}

export const getQueuedImages = (): readonly QueuedImage[] => imageQueue;
export const getModIconUrl = (value: string) => iconUrls.get(value) ?? null;
export const getModResourceIconUrl = (resourceName: string) => resourceIconUrls.get(resourceName) ?? null;
export const getUnitSpriteClass = (unitType: string) => spriteClasses.get(unitType) ?? null;
