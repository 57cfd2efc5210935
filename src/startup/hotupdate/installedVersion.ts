import { zrLogger } from './logger';
import { type HotUpdateProjectManifest, isWhole, parseProjectManifest } from './manifests';
import type { UnitPaths } from './unitPaths';
import type { NativeFiles } from './updateHost';

export const NOTHING: HotUpdateProjectManifest = { version: '', assets: {} };

/** The files of a unit that the app runs. */
export class InstalledVersion {
  constructor(
    private readonly files: NativeFiles,
    private readonly paths: UnitPaths,
  ) {}

  /** What it is made of; where that is unknown the device needs every file, as if it had none. */
  read(): HotUpdateProjectManifest {
    const path = this.paths.localManifests.find((one) => this.files.exists(one));
    if (path === undefined) return NOTHING;
    try {
      const manifest = parseProjectManifest(this.files.readText(path));
      if (path !== this.#updated && this.#isCovered(manifest)) {
        throw new Error('an update without its list lies above');
      }
      zrLogger.debug(this.paths.name, `检查更新：尝试从路径 ${path} 获取 project.manifest 信息：成功`);
      return manifest;
    } catch (error) {
      zrLogger.warn(this.paths.name, path, error);
      return NOTHING;
    }
  }

  /** Looks at each file: if one is damaged, the next check takes none of them for granted. */
  async examine(): Promise<void> {
    for (const [key, asset] of Object.entries(this.read().assets)) {
      if (await isWhole(this.files, key, asset)) continue;
      zrLogger.warn(this.paths.name, `${key} is damaged`);
      this.files.createDirectory(this.paths.searchRoot);
      this.files.writeText(this.#updated, '');
      return;
    }
  }

  /** The manifest that came with the last update; without one, the app's own counts. */
  get #updated(): string {
    return this.paths.localManifests[0]!;
  }

  #isCovered({ assets }: HotUpdateProjectManifest): boolean {
    return Object.keys(assets).some((key) => this.files.exists(`${this.paths.searchRoot}/${key}`));
  }
}
