// Named events of use, sent from the phone app to the analytics service of the deployment.

import { gameVersion } from '@/simulation/version';
import { errorText } from '../formatting/errorText';
import { deployment } from '../page/deployment';
import { isMobileApp } from '../shells/phoneShell';
import type { Store } from '../store/store';

const EVENT_PATH = '/api/v0/event';
const SDK_VERSION = 'kestrova-analytics@1.0.0';
const SESSION_ID_KEY = 'ksv_session_id';
/** After this long without an event, the next one begins a new session. */
const SESSION_TIMEOUT_S = 3600;
const SESSION_RANDOM_DIGITS = 8;

type EventProperties = Record<string, string | number>;
type SendResult = { success: true } | { success: false; error: string };

export class Analytics {
  private store: Store | null = null;
  /**
   * Stays null outside the phone app and with an invalid key, and fireEvent then sends nothing.
   */
  private eventUrl: string | null = null;
  private lastEventMs = Date.now();
  /**
   * True once this page has begun a session. It stays false when a reload carries on the stored
   * one.
   */
  private hasBegunSession = false;

  constructor(private readonly settings = deployment.analytics) {}

  init(store: Store): void {
    if (!isMobileApp()) return;
    // A key such as K-EU-0123456789 splits into three parts, and the middle one, EU, picks the
    // base address.
    const keyParts = this.settings.appKey.split('-');
    const baseUrl = keyParts.length === 3 && this.settings.baseUrls.get(keyParts[1] ?? '');
    if (baseUrl) {
      this.eventUrl = baseUrl + EVENT_PATH;
      // Settles now whether a session begins, because for a returning player no event may have
      // done so before GameOpen is decided below.
      this.continueSession();
    } else {
      console.warn('[analytics] The application key is invalid. Tracking is disabled.');
    }
    // Must come before the single-time event, which looks up and stores its mark here.
    this.store = store;
    this.fireSingleTimeEvent('NewPlayer');
    if (this.hasBegunSession) this.fireEvent('GameOpen');
  }

  /** Never rejects. */
  async fireEvent(eventName: string, props?: EventProperties, keepalive = false): Promise<SendResult> {
    if (!eventName) return { success: false, error: 'No eventId' };
    if (!this.eventUrl) return { success: false, error: 'The analytics client is not initialised' };
    const failure = `Failed to send event "${eventName}":`;
    // The event is described inside the try too, so a failure of the storage also becomes a result
    // instead of a rejection.
    try {
      const response = await fetch(this.eventUrl, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json', 'App-Key': this.settings.appKey },
        credentials: 'omit',
        keepalive,
        body: JSON.stringify(this.describeEvent(eventName, props)),
      });
      // fetch does not reject on an HTTP error. A 429 with the text "Too many" therefore gets its
      // message here.
      if (response.status < 300) return { success: true };
      return warnOf(`${failure} ${response.status} ${await response.text()}`);
    } catch (error) {
      return warnOf(`${failure} ${errorText(error)}`, error);
    }
  }

  /** False when this player has sent it before. */
  fireSingleTimeEvent(eventName: string): boolean {
    return this.fireOnce(eventName, eventName);
  }

  /** Sends nothing: it tells whether the step is still to be reported. */
  startTutorialStepEvent(step: string): boolean {
    return this.isUnreported(step);
  }

  completeTutorialStepEvent(step: string): boolean {
    return this.fireOnce(step, 'TutorialStepCompleted', { step });
  }

  /**
   * An empty mark is never reported. While the store is null, any other mark counts as unreported.
   */
  private isUnreported(mark: string): boolean {
    return Boolean(mark) && !this.store?.state.singleTimeAnalytics.includes(mark);
  }

  /**
   * Event names and tutorial steps share one list of marks, so a step named like a single-time
   * event would count as sent.
   */
  private fireOnce(mark: string, eventName: string, props?: EventProperties): boolean {
    if (!this.isUnreported(mark)) return false;
    this.fireEvent(eventName, props);
    // Committed without waiting for the answer, so a second call in the meantime already finds the
    // mark.
    this.store?.commit('addSingleTimeAnalytics', mark);
    return true;
  }

  private describeEvent(eventName: string, props?: EventProperties) {
    const locale = navigator.languages[0] ?? navigator.language;
    return {
      timestamp: new Date().toISOString(),
      sessionId: this.continueSession(),
      eventName,
      systemProps: { locale, isDebug: false, appVersion: gameVersion, sdkVersion: SDK_VERSION },
      props,
    };
  }

  /** The id of the session, which outlives a reload of the page. */
  private continueSession(): string {
    // Whole seconds are compared: a pause of 3600.9 seconds counts as 3600 and keeps the session,
    // 3601 ends it.
    const hasLapsed = Math.floor((Date.now() - this.lastEventMs) / 1000) > SESSION_TIMEOUT_S;
    // Must follow the comparison above, which needs the time of the previous event.
    this.lastEventMs = Date.now();
    return (!hasLapsed && sessionStorage.getItem(SESSION_ID_KEY)) || this.beginSession();
  }

  private beginSession(): string {
    // Padded to a fixed width, so that 4217 becomes 00004217 and every id has the same number of
    // random digits.
    const digits = String(Math.floor(Math.random() * 10 ** SESSION_RANDOM_DIGITS));
    // The plus joins text here and does not add: 1700000000 and 00004217 give 170000000000004217.
    const id = Math.floor(Date.now() / 1000) + digits.padStart(SESSION_RANDOM_DIGITS, '0');
    sessionStorage.setItem(SESSION_ID_KEY, id);
    this.hasBegunSession = true;
    return id;
  }
}

function warnOf(error: string, ...causes: unknown[]): SendResult {
  console.warn(error, ...causes);
  return { success: false, error };
}

/**
 * The page's shared instance. Until init has run, its fireEvent returns a failure and sends
 * nothing.
 */
export const analytics = new Analytics();
