/*
 * Tells development from production and decides whose accounts log in, both from two values fixed
 * at construction.
 */
import type { LoginMode } from './androidConfig';

export enum RuntimeEnvironment {
  Develop = 'develop',
  Production = 'production',
}

/** Development or production, and whose accounts log in. */
export class EnvironmentService {
  readonly environment: RuntimeEnvironment;
  private readonly loginMode: LoginMode;

  constructor(options: { environment: RuntimeEnvironment; loginMode: LoginMode }) {
    this.environment = options.environment;
    this.loginMode = options.loginMode;
  }

  get isDevelop(): boolean {
    return this.environment === RuntimeEnvironment.Develop;
  }

  get isProduction(): boolean {
    return this.environment === RuntimeEnvironment.Production;
  }

  /**
   * Production wins over the login mode; only outside it can 'development' switch the platform's
   * login off.
   */
  get usesPlatformLogin(): boolean {
    return this.isProduction || this.loginMode === 'platform';
  }
}
