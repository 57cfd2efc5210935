import { Generation } from '../base/generation';
import { Canvas, game, isValid, Node } from '../engine';
import { assets } from '../engine/assets';
import { AudioClip, AudioSource } from '../engine/audio';
import { GamePrefService, type IGamePrefModel } from './gamePref';
import { Context } from './serviceContainer';

interface AudioServiceConfig {
  bundleName: string;
  /** Folder in the bundle that holds the folders of music and effects. */
  pathPrefix: string;
}

/** Plays the background music and short effects, as loud as the player wants them. */
export class AudioService {
  private readonly node: Node;
  private readonly bgm: AudioSource;
  private readonly sfx: AudioSource;
  /** The music that was asked for last, playing or not. */
  private _targetBGM = '';
  /** Ends whenever music that is still loading is no longer wanted. */
  private readonly bgmGeneration = new Generation();
  private _disposed = false;

  constructor(private readonly config: AudioServiceConfig) {
    if (!config?.bundleName) throw new Error('[AudioService] 音频配置未注入。');
    const canvas = game.scene?.children.find((child) => child.getComponent(Canvas));
    if (!canvas) throw new Error('[AudioService] 当前场景中未找到 Canvas 节点，无法初始化。');
    const { bgmVolume, isBgmOn, sfxVolume, isSfxOn } = settings();
    this.node = canvas.addChild(new Node('AudioService'));
    this.bgm = this.node.addComponent(AudioSource, { volume: bgmVolume });
    this.bgm.enabled = isBgmOn;
    this.sfx = this.node.addComponent(AudioSource, { volume: sfxVolume });
    this.sfx.enabled = isSfxOn;
  }

  setBgmVolume(volume: number): void {
    if (this.isAlive(this.bgm)) this.bgm.volume = volume;
  }

  setSfxVolume(volume: number): void {
    if (this.isAlive(this.sfx)) this.sfx.volume = volume;
  }

  setBgmEnable(on: boolean): void {
    if (!this.isAlive(this.bgm)) return;
    this.bgm.enabled = on;
    if (!on) this.stopBgm();
    else if (this._targetBGM) {
      this.playBgm(this._targetBGM).catch((error) => console.warn('[AudioService]', error));
    }
  }

  setSfxEnable(on: boolean): void {
    if (this.isAlive(this.sfx)) this.sfx.enabled = on;
  }

  /** Of several calls the last one wins. Rejects when the music cannot be loaded. */
  async playBgm(name: string, loop = true): Promise<void> {
    if (this._disposed || !name) return;
    if (name === this._targetBGM && this.isAlive(this.bgm) && this.bgm.playing) return;
    this._targetBGM = name;
    const isWanted = this.bgmGeneration.next();
    if (!settings().isBgmOn) return;
    const clip = await this.loadClip('BGM', name);
    // Meanwhile the music may have been stopped, or switched off in the settings.
    if (!isWanted() || !this.isAlive(this.bgm) || !settings().isBgmOn) return;
    this.bgm.stop();
    this.bgm.clip = clip;
    this.bgm.loop = loop;
    this.bgm.play();
  }

  /** Also calls off music that is still loading; `resumeBgm` brings it back. */
  stopBgm(): void {
    this.bgmGeneration.next();
    if (this.isAlive(this.bgm)) this.bgm.stop();
  }

  resumeBgm(): Promise<void> {
    return this.playBgm(this._targetBGM);
  }

  /** Loads an effect ahead, so that it is not late when it is first played. */
  async prepareOneShot(name: string): Promise<void> {
    await this.loadClip('SFX', name);
  }

  /** Plays an effect over whatever else is playing. Rejects when it cannot be loaded. */
  async playOneShot(name: string, volumeScale = 1): Promise<void> {
    if (this._disposed || !name || !settings().isSfxOn) return;
    const clip = await this.loadClip('SFX', name);
    if (this.isAlive(this.sfx)) this.sfx.playOneShot(clip, settings().sfxVolume * volumeScale);
  }

  dispose(): void {
    if (this._disposed) return;
    this._disposed = true;
    this.bgmGeneration.next();
    this._targetBGM = '';
    for (const source of [this.bgm, this.sfx]) {
      if (!isValid(source)) continue;
      source.stop();
      source.clip = null;
    }
    if (isValid(this.node)) this.node.destroy();
  }

  /** The sources end with their scene, which may go before this service does. */
  private isAlive(source: AudioSource): boolean {
    return !this._disposed && isValid(source);
  }

  private async loadClip(folder: 'BGM' | 'SFX', name: string): Promise<AudioClip> {
    const { bundleName, pathPrefix } = this.config;
    const path = clipPath(pathPrefix, folder, name);
    const bundle = await assets.loadBundle(bundleName).catch(() => {
      throw new Error(`[AudioService] 加载 bundle 失败: ${bundleName}`);
    });
    return bundle.load(path, AudioClip).catch(() => {
      throw new Error(`[AudioService] 加载音频失败: bundleName=${bundleName}, audioClipPath=${path}`);
    });
  }
}

function settings(): Readonly<IGamePrefModel> {
  const preferences = Context.getService(GamePrefService);
  if (!preferences) throw new Error('[AudioService] GamePrefService is not registered.');
  return preferences.gamePrefModel;
}

/** Joins the pieces that are not empty, whatever slashes they were written with, without a file ending. */
function clipPath(...pieces: (string | null | undefined)[]): string {
  return pieces
    .map((part) =>
      String(part ?? '')
        .trim()
        .replace(/\\/g, '/')
        .replace(/^\/+|\/+$/g, ''),
    )
    .filter(Boolean)
    .join('/')
    .replace(/\.(mp3|wav|ogg|m4a|aac)$/i, '');
}
