/*
 * Drives `Auth` from the page and copies the results into the store. `start` hooks into
 * `auth.onSignedIn` and makes the first attempt; a failure schedules another through a timer.
 * Success is handled in that hook and not in `attempt`, so sign-ins that other callers bring about
 * reach the store as well.
 */
import { isRecord } from '@/simulation/foundations/values';
import type { User } from '../protocol/lobby';
import { type Auth, auth, type SignIn } from './auth';

const FIRST_RETRY_DELAYS_MS = [10_000, 30_000, 70_000];
const LATER_RETRY_DELAY_MS = 300_000;

interface AccountStore {
  commit(name: 'platformSignInRequired', isRequired: boolean): void;
  commit(name: 'gameToken', token: string | null): void;
  commit(name: 'user', user: User): void;
  commit(name: 'gameAuthHeaders', headers: Record<string, string>): void;
  commit(name: 'gameDisplayName', displayName: string): void;
}

type ShowToast = (toast: { type: string; title: string; text: string; duration: number }) => void;

/** The phone's game service wants the player to sign in himself. */
const isNotSignedInError = (error: unknown) => isRecord(error) && error.code === 'NOT_SIGNED_IN';

/** Signs the player in behind the menu, and keeps trying until that succeeds. */
export class LoginStarter {
  /**
   * Null until `start` has run; `attempt` does nothing before that.
   */
  private page: { store: AccountStore; showToast: ShowToast } | null = null;
  private isAttemptRunning = false;
  private isRetryScheduled = false;
  private retryIndex = 0;
  private hasShownFailure = false;

  constructor(private readonly auth: Auth) {}

  start(store: AccountStore, showToast: ShowToast): void {
    // A second call is ignored, so the first store and toast function stay in use.
    if (this.page) return;
    this.page = { store, showToast };
    this.auth.onSignedIn = (signIn) => this.onSignedIn(signIn, store, showToast);
    void this.attempt();
  }

  /** Rejects when the player turns the platform's prompt down. */
  async signInWithPrompt(): Promise<void> {
    const { platform } = this.auth;
    // A rejection here leaves the method before `attempt`, so it reaches the caller and schedules
    // no retry.
    if (platform?.kind === 'phone') await platform.promptGooglePlayGamesSignIn();
    await this.attempt();
  }

  /** Does nothing for a player who is signed in. */
  async attempt(): Promise<void> {
    if (!this.page || this.isAttemptRunning || this.auth.isLoggedIn()) return;
    const { store, showToast } = this.page;
    this.isAttemptRunning = true;
    try {
      await this.auth.login();
    } catch (error) {
      // The error ends here, so a failed login does not reject `attempt`, which the timer calls
      // without waiting for it.
      this.onFailed(error, store, showToast);
    }
    this.isAttemptRunning = false;
  }

  private onSignedIn({ gameToken, user }: SignIn, store: AccountStore, showToast: ShowToast): void {
    store.commit('platformSignInRequired', false);
    store.commit('gameToken', gameToken);
    store.commit('user', user);
    store.commit('gameAuthHeaders', this.auth.gameAuthHeaders());
    // An empty name leaves the stored display name as it is.
    if (user.name) store.commit('gameDisplayName', user.name);
    this.retryIndex = 0;
    if (this.hasShownFailure) {
      showToast({ type: 'success', title: 'Back online', text: 'Logged in successfully.', duration: 5000 });
    }
  }

  private onFailed(error: unknown, store: AccountStore, showToast: ShowToast): void {
    console.error('[auth:login] failed:', error);
    store.commit('platformSignInRequired', isNotSignedInError(error));
    // The failure toast appears once at most, however many retries fail. A player who merely has
    // to sign in gets the store flag instead.
    if (!this.hasShownFailure && !isNotSignedInError(error)) {
      this.hasShownFailure = true;
      const text = String((isRecord(error) && error.message) || error);
      showToast({ type: 'error', title: 'Login failed', text, duration: 10_000 });
    }
    this.scheduleRetry();
  }

  private scheduleRetry(): void {
    // One timer at a time: a failed attempt by hand while a retry is waiting adds no second one.
    if (this.isRetryScheduled) return;
    this.isRetryScheduled = true;
    // Failures in a row wait 10, 30 and 70 seconds. From the fourth on the index is past the
    // array, and the wait is 300 seconds. A sign-in sets the index back to 0.
    const delayMs = FIRST_RETRY_DELAYS_MS[this.retryIndex++] ?? LATER_RETRY_DELAY_MS;
    setTimeout(() => {
      this.isRetryScheduled = false;
      void this.attempt();
    }, delayMs);
  }
}

export const loginStarter = new LoginStarter(auth);
