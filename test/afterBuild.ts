import { once } from 'node:events';
import { get } from 'node:http';
import { inject } from 'vitest';

const [answer] = await once(get(inject('program')), 'response');
answer.resume();
