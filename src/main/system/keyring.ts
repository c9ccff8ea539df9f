import { randomBytes } from 'node:crypto';
import { type BusObject, connectSessionBus, type SessionBus } from './sessionBus';

const SERVICE = 'org.freedesktop.secrets';
const SECRET = 'org.freedesktop.Secret';
/** The path that stands for no object. */
const NONE = '/';
/** By these the key is found again. */
const ATTRIBUTES = Object.entries({ application: 'ostrel-pdf', usage: 'protected-storage' });
const KEY_LENGTH = 32;
/** How long the user may take to unlock his keyring. */
const UNLOCK_LIMIT_MS = 120_000;

/**
 * The key that the user's keyring keeps for this program, made at the first call. The desktop asks the user to unlock
 * a locked keyring. Fails where there is none and when it stays locked.
 */
export async function keyringKey(): Promise<Buffer> {
  const bus = await connectSessionBus();
  try {
    return await findKey(bus);
  } finally {
    bus.close();
  }
}

async function findKey(bus: SessionBus) {
  const root: BusObject = [SERVICE, '/org/freedesktop/secrets'];
  const ask = (method: string, signature: string, ...values: unknown[]) =>
    bus.call(root, `${SECRET}.Service.${method}`, signature, values);

  const [, session] = await ask('OpenSession', 'sv', 'plain', ['s', '']);
  const [collection] = await ask('ReadAlias', 's', 'default');
  if (collection === NONE) throw new Error('The user has no keyring.');
  const unlock = async (objects: unknown[]) => {
    const [, prompt] = await ask('Unlock', 'ao', objects);
    if (prompt !== NONE) await confirm(bus, [SERVICE, String(prompt)]);
  };
  // First of all: some keyrings find nothing while they are locked, and another key would take the place of the first.
  await unlock([collection]);

  const [unlocked, locked] = (await ask('SearchItems', 'a{ss}', ATTRIBUTES)) as [unknown[], unknown[]];
  if (locked.length) await unlock(locked);
  const [item] = [...unlocked, ...locked];
  if (item) {
    const [secret] = await bus.call([SERVICE, String(item)], `${SECRET}.Item.GetSecret`, 'o', [session]);
    const [, , value] = secret as [unknown, unknown, number[]];
    return readKey(Buffer.from(value));
  }

  const key = randomBytes(KEY_LENGTH);
  const properties = [
    [`${SECRET}.Item.Label`, ['s', 'Ostrel PDF']],
    [`${SECRET}.Item.Attributes`, ['a{ss}', ATTRIBUTES]],
  ];
  const secret = [session, [], Buffer.from(key.toString('base64')), 'text/plain'];
  const [, prompt] = await bus.call(
    [SERVICE, String(collection)],
    `${SECRET}.Collection.CreateItem`,
    'a{sv}(oayays)b',
    [properties, secret, false],
  );
  if (prompt !== NONE) await confirm(bus, [SERVICE, String(prompt)]);
  return key;
}

function readKey(value: Buffer) {
  const key = Buffer.from(value.toString(), 'base64');
  if (key.length !== KEY_LENGTH) throw new Error('The keyring holds something else in place of the key.');
  return key;
}

/** The desktop asks the user. Fails when he refuses or leaves. */
async function confirm(bus: SessionBus, prompt: BusObject) {
  await bus.listen(prompt);
  await new Promise<void>((resolve, reject) => {
    const refused = () => reject(new Error('The keyring stays locked.'));
    // The question stays on the screen, for the next time: GNOME's keyring crashes when it is told to take it back.
    const late = setTimeout(refused, UNLOCK_LIMIT_MS);
    bus.onSignal(({ path, name, values: [dismissed] }) => {
      if (path !== prompt[1] || name !== `${SECRET}.Prompt.Completed`) return;
      clearTimeout(late);
      if (dismissed) refused();
      else resolve();
    });
    bus.call(prompt, `${SECRET}.Prompt.Prompt`, 's', ['']).catch(reject);
  });
}
