import { isRecord } from '@/simulation/foundations/values';
import { BROWSER_DISPLAY_NAME, REQUEST_MARKER_HEADER, type User } from '../protocol/lobby';
import { MatchmakerRefusal, requestMatchmaker } from './matchmakerRequest';
import { onlineSettings } from './serverEndpoints';

/** Where the page runs, and so who vouches for its player. */
export type SignInPlatform =
  | { kind: 'desktop'; getAuth(): Promise<unknown>; login(): Promise<unknown> }
  | { kind: 'phone'; getGooglePlayGamesAuthCode(): Promise<string>; promptGooglePlayGamesSignIn(): Promise<void> }
  | { kind: 'browser'; seed: string };

const NOT_SIGNED_IN_STATUS = 401;

export interface SignIn {
  /** A desktop shell may give none. */
  gameToken: string | null;
  user: User;
}

function userOf(answer: unknown): User | null {
  const user = isRecord(answer) ? answer.user : null;
  if (!isRecord(user) || user.id == null) return null;
  return { id: String(user.id), name: typeof user.name === 'string' ? user.name : '' };
}

/** The player's account and token, and the headers that show them to the matchmaker. */
export class Auth {
  /** Set when the page starts. */
  platform: SignInPlatform | null = null;
  /** Hears of every sign-in, whoever has asked for it. */
  onSignedIn: ((signIn: SignIn) => void) | null = null;
  private held: SignIn | null = null;
  private pending: Promise<SignIn> | null = null;

  /** Callers that come while an attempt runs share it. */
  login(): Promise<SignIn> {
    return this.held ? Promise.resolve(this.held) : this.startSignIn();
  }

  /** For a server that refuses the token: it may have lost its accounts, or taken up an older copy of them. */
  async replaceToken(refusedToken: string | null): Promise<void> {
    if (this.held?.gameToken === refusedToken) await this.startSignIn();
    else await this.pending;
  }

  /** Asks the matchmaker in the player's name. */
  async request(method: 'GET' | 'POST' | 'DELETE', path: string, body?: object): Promise<Record<string, unknown>> {
    const ask = () => requestMatchmaker(method, path, this.gameAuthHeaders(), body);
    const token = this.getGameToken();
    try {
      return await ask();
    } catch (error) {
      if (!(error instanceof MatchmakerRefusal) || error.status !== NOT_SIGNED_IN_STATUS) throw error;
      await this.replaceToken(token).catch(() => {
        throw error;
      });
      return ask();
    }
  }

  async deleteAccount(): Promise<void> {
    await this.login();
    await this.request('DELETE', '/account');
    this.held = null;
  }

  getGameToken(): string | null {
    return this.held?.gameToken ?? null;
  }

  getUser(): User | null {
    return this.held?.user ?? null;
  }

  isLoggedIn(): boolean {
    return this.held !== null;
  }

  gameAuthHeaders(): Record<string, string> {
    const token = this.getGameToken();
    const marker = { [REQUEST_MARKER_HEADER]: onlineSettings.requestMarker };
    return token ? { ...marker, Authorization: `Bearer ${token}` } : marker;
  }

  private startSignIn(): Promise<SignIn> {
    this.pending ??= this.signIn().finally(() => {
      this.pending = null;
    });
    return this.pending;
  }

  private async signIn(): Promise<SignIn> {
    const answer = await this.askPlatform();
    const user = userOf(answer);
    if (!user) throw new Error('Login failed');
    this.held = { gameToken: typeof answer.gameToken === 'string' ? answer.gameToken : null, user };
    this.onSignedIn?.(this.held);
    return this.held;
  }

  private async askPlatform(): Promise<Record<string, unknown>> {
    const { platform } = this;
    const post = (path: string, body: object) => requestMatchmaker('POST', path, this.gameAuthHeaders(), body);
    switch (platform?.kind) {
      case 'desktop': {
        const kept = await platform.getAuth();
        const answer = userOf(kept) ? kept : await platform.login();
        return isRecord(answer) ? answer : {};
      }
      case 'phone':
        return post('/auth/googleplaygames', { authCode: await platform.getGooglePlayGamesAuthCode() });
      case 'browser':
        return post('/auth/dev', { seed: platform.seed, displayName: BROWSER_DISPLAY_NAME });
      default:
        throw new Error('There is no platform to sign in with');
    }
  }
}

export const auth = new Auth();
