import { computed, observable, runInAction, when } from 'mobx';
import { isRecord } from '#platform/shared/filters.ts';
import { randomId } from '#platform/shared/ids.ts';
import { type ClientFrame, type LoginAnswer, signedInUser } from '#platform/shared/protocol.ts';
import { type User, Users } from '#platform/shared/users.ts';
import { Listeners } from './listeners.ts';
import type { Replica } from './replica.ts';
import type { Requests } from './requests.ts';
import type { ClientState } from './state.ts';
import type { Store } from './storage.ts';
import type { Subscription, Subscriptions } from './subscriptions.ts';

const storedLogin = 'login';

export interface LoginParts {
  store: Store;
  state: ClientState;
  replica: Replica;
  requests: Requests;
  subscriptions: Subscriptions;
  /** The login of the page before this one, which was loaded anew. */
  left?: KeptLogin;
}

export interface KeptLogin {
  userId: string;
  token: string;
}

/** Who is signed in on this client. */
export class Login {
  readonly #userId = observable.box<string | null>(null);
  /** Logins on their way to the server, and accounts on their way back. */
  readonly #underWay = observable.box(0);
  readonly #loggingIn = computed(() => this.#underWay.get() > 0);
  readonly #account: Subscription;
  readonly #onLogin = new Listeners();
  readonly #onLogout = new Listeners();
  /** The login that the server knows. Requests that are still on their way may change it: theirs is the last word. */
  #server: { userId: string | null; token?: string } = { userId: null };
  #requests = 0;
  /** The token that this client keeps for a reload. */
  #kept?: string;

  constructor(readonly parts: LoginParts) {
    this.#account = parts.subscriptions.subscribe(signedInUser());
    const stored = parts.left ?? parts.store.get(storedLogin);
    if (!isRecord(stored) || typeof stored.token !== 'string' || typeof stored.userId !== 'string') return;
    this.#server.token = stored.token;
    this.#kept = stored.token;
    void this.#arrive(stored.userId);
  }

  /** The token that signs the next connection in. */
  get token(): string | undefined {
    return this.#server.token;
  }

  /** The login that the server knows, also where somebody has signed out here meanwhile. */
  get known(): KeptLogin | undefined {
    const { token, userId } = this.#server;
    const holder = userId ?? this.userId;
    return token && holder ? { userId: holder, token } : undefined;
  }

  /** Signs a client that will use this store in as well. */
  copyTo(store: Store): void {
    if (this.userId && this.token) store.set(storedLogin, { userId: this.userId, token: this.token });
  }

  get userId(): string | null {
    return this.#userId.get();
  }

  /** The account, from the replica. */
  get user(): User | undefined {
    return this.parts.replica.collection(Users.name).findOne(this.userId) as User | undefined;
  }

  /** A login is under way: a new one, or a kept one that is being resumed. */
  get loggingIn(): boolean {
    return this.#loggingIn.get();
  }

  /** Calls the listener after each login and after one that was resumed by a new page, but not after a reconnect. */
  onLogin(listener: () => unknown): () => void {
    return this.#onLogin.add(listener);
  }

  onLogout(listener: () => unknown): () => void {
    return this.#onLogout.add(listener);
  }

  /** Ends when the account is here. */
  async login(method: string, args: unknown): Promise<void> {
    let arrival: Promise<void> | undefined;
    this.#count(1);
    try {
      const answer = (await this.#request({ kind: 'login', id: randomId(), method, args })) as LoginAnswer;
      this.#server = { userId: answer.userId, token: answer.token };
      if (!this.#requests) {
        this.parts.subscriptions.isSigningOut = false;
        this.parts.store.set(storedLogin, answer);
        this.#kept = answer.token;
        arrival = this.#arrive(answer.userId);
      }
    } finally {
      this.#follow();
      this.#count(-1);
    }
    await arrival;
  }

  /** Signs out here at once, and at the server as soon as it can be reached. */
  logout(): void {
    // The same person may have the login of another page, as a link in a mail makes one: a reload would bring it back.
    const stored = this.parts.store.get(storedLogin);
    if (isRecord(stored) && stored.userId === this.userId) this.parts.store.set(storedLogin, undefined);
    this.parts.state.signedOut();
    this.parts.subscriptions.isSigningOut = true;
    this.#leave();
    this.#request({ kind: 'logout', id: randomId() })
      .catch(error => console.error(error))
      .finally(() => this.#follow());
  }

  /** The server says who is signed in on this connection. */
  told(userId: string | null): void {
    this.#server.userId = userId;
    if (userId === null) this.#server.token = undefined;
    this.#follow();
  }

  async #request(frame: ClientFrame & { kind: 'login' | 'logout' }): Promise<unknown> {
    this.#requests++;
    try {
      return await this.parts.requests.make(frame);
    } finally {
      this.#requests--;
    }
  }

  #follow(): void {
    const { userId } = this.#server;
    if (this.#requests) return;
    this.parts.subscriptions.isSigningOut = false;
    if (userId === this.userId) return;
    if (userId === null) {
      this.parts.state.loginEnded();
      this.#leave();
    } else void this.#arrive(userId);
  }

  async #arrive(userId: string): Promise<void> {
    this.#count(1);
    runInAction(() => {
      this.#userId.set(userId);
      this.parts.state.signedIn(userId);
    });
    await when(() => this.userId !== userId || this.user !== undefined || this.#account.failure !== undefined);
    this.#count(-1);
    if (this.userId === userId) this.#onLogin.tell();
  }

  #leave(): void {
    // Another page of this browser may have signed somebody else in meanwhile.
    const stored = this.parts.store.get(storedLogin);
    if (isRecord(stored) && stored.token === this.#kept) this.parts.store.set(storedLogin, undefined);
    if (this.userId === null) return;
    runInAction(() => this.#userId.set(null));
    this.#onLogout.tell();
  }

  #count(change: number): void {
    runInAction(() => this.#underWay.set(this.#underWay.get() + change));
  }
}
