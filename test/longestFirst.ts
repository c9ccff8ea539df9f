import { BaseSequencer, type TestSpecification } from 'vitest/node';

/** It runs other tests, for minutes: started last, as its size suggests, it would hold up the end alone. */
const isLongest = ({ moduleId }: TestSpecification) => moduleId.endsWith('/underWindows.test.ts');

export class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    const sorted = await super.sort(files);
    return sorted.toSorted((a, b) => Number(isLongest(b)) - Number(isLongest(a)));
  }
}
