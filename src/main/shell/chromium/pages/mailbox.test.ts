import { expect, test } from 'vitest';
import { Signal } from '../../../../shared/signal';
import { Mailbox } from './mailbox';
import type { PageOwner, PageServer } from './pageServer';

test('messages wait for the page of the latest load, and none is lost between two', () => {
  const owners = new Map<string, PageOwner>();
  const server = {
    admit(owner: PageOwner) {
      const key = `key ${owners.size + 1}`;
      owners.set(key, owner);
      return key;
    },
    dismiss: (key: string) => owners.delete(key),
  } as unknown as PageServer;
  const heard: string[] = [];
  const connect = (key: string) => {
    const closed = new Signal();
    owners.get(key)?.connected({ tell: name => heard.push(`${key}: ${name}`), onClosed: closed.on });
    return closed;
  };
  const mailbox = new Mailbox(
    server,
    () => {},
    () => {},
  );

  const first = mailbox.admitNext();
  mailbox.tell('a', []);
  const firstLine = connect(first);
  mailbox.tell('b', []);
  firstLine.emit();
  mailbox.tell('c', []);
  connect(first);
  const second = mailbox.admitNext();
  mailbox.tell('d', []);
  // The page on its way out connects once more.
  connect(first);
  connect(second);
  expect(heard).toEqual(['key 1: a', 'key 1: b', 'key 1: c', 'key 2: d']);
  expect([...owners.keys()]).toEqual([second]);
});
