// What the desktop shell offers the launcher's page.

export interface InstalledMod {
  /** A local mod and one from the Workshop may share it. */
  id: string;
  name: string;
  author?: string;
  version: string;
  enabled: boolean;
  isWorkshopMod: boolean;
  /** Present once the mod is published. */
  workshopId?: string;
  /** Names. */
  missingDependencies: string[];
}

export interface WorkshopFailure {
  error: string;
  details?: string;
}

export interface UploadProgress {
  bytesUploaded: number;
  bytesTotal: number;
}

/** Only a shell that offers tags needs these. */
export interface WorkshopPublishing {
  getPublishedModTags(id: string): Promise<{ tags: string[] } | WorkshopFailure>;
  publishModToWorkshop(
    id: string,
    publication: { tags: string[]; changeNote: string },
  ): Promise<{ needsToAcceptAgreement: boolean } | WorkshopFailure>;
  onWorkshopPublishProgress(listener: (progress: UploadProgress) => void): void;
}

export interface LauncherBridge extends Partial<WorkshopPublishing> {
  getInstalledMods(): Promise<InstalledMod[]>;
  /** Holds from the next start of the game page. */
  setModEnabled(id: string, enabled: boolean, isWorkshopMod: boolean): Promise<void>;
  /** Empty where nothing can be published. */
  getWorkshopTags(): Promise<string[]>;
  startGameFromLauncher(): void;
  minimizeLauncher(): void;
}
