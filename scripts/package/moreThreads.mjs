/** As many as `scripts/start.mjs` asks for. One byte holds it. */
const THREADS = 64;
const FORMER = 4;
const VARIABLE = Buffer.from('UV_THREADPOOL_SIZE\0');
/** `lea rcx, [VARIABLE]` and `mov dword [threads], FORMER`: as many as there are unless the variable says otherwise. */
const LOAD = Buffer.of(0x48, 0x8d, 0x0d);
const SET = 0xc705;
const SET_AT = 7;
const NUMBER_AT = 13;
/** `mov qword [rsp + 30h], 8 MB`: how much memory Windows sets aside for the calls of each thread. */
const STACK = Buffer.of(0x48, 0xc7, 0x44, 0x24, 0x30, 0, 0, 0x80, 0);
const STACK_WITHIN = 300;

/**
 * Each file asked of a server that no longer answers holds a thread of Node.js. With the four that it has by itself, no
 * other file could be saved meanwhile. On Windows it reads the variable before a script could set it, so the program's file
 * gets another number of its own.
 * @param {import('resedit').NtExecutable} program Of node.exe.
 */
export function haveMoreThreads(program) {
  // These share their bytes with the program.
  const sections = program
    .getAllSections()
    .map(({ info, data }) => ({ ...info, bytes: Buffer.from(data ?? new ArrayBuffer(0)) }));
  const isVariable = (/** @type {number} */ address) =>
    sections.some(({ virtualAddress: start, bytes }) =>
      bytes
        .subarray(Math.max(0, address - start))
        .subarray(0, VARIABLE.length)
        .equals(VARIABLE),
    );
  const places = [];
  for (const { name, virtualAddress, bytes } of sections) {
    if (name !== '.text') continue;
    for (let at = bytes.indexOf(LOAD); at >= 0; at = bytes.indexOf(LOAD, at + 1)) {
      const isSet = bytes.readUInt16BE(at + SET_AT) === SET && bytes.readUInt32LE(at + NUMBER_AT) === FORMER;
      if (isSet && isVariable(virtualAddress + at + SET_AT + bytes.readInt32LE(at + LOAD.length)))
        places.push(bytes.subarray(at + NUMBER_AT));
    }
  }
  const [place] = places;
  if (!place || places.length > 1) throw new Error(`node.exe sets its number of threads in ${places.length} places.`);
  place[0] = THREADS;

  // Half a gigabyte for all, on a server once for each of its users. With 0 a thread takes what it needs.
  const stack = place.subarray(0, STACK_WITHIN).indexOf(STACK);
  if (stack < 0) throw new Error('node.exe doesn’t tell the memory of its threads where it is looked for.');
  place.fill(0, stack + STACK.length - 4, stack + STACK.length);
}
