// A program that prints PDF files on « Ostrel PDF », all at once.
#include <windows.h>
#include <winspool.h>
#include <cstdio>

static DWORD WINAPI print(void *path) {
  FILE *file = _wfopen((wchar_t *)path, L"rb");
  HANDLE printer;
  DOC_INFO_1W document = {(LPWSTR)L"Délibération", nullptr, (LPWSTR)L"RAW"};
  if (!file || !OpenPrinterW((LPWSTR)L"Ostrel PDF", &printer, nullptr)) return 1;
  bool isDone = StartDocPrinterW(printer, 1, (BYTE *)&document);
  char piece[4096];
  DWORD written;
  while (const DWORD size = fread(piece, 1, sizeof piece, file))
    isDone = isDone && WritePrinter(printer, piece, size, &written) && written == size;
  isDone = EndDocPrinter(printer) && isDone;
  ClosePrinter(printer);
  return !isDone;
}

int wmain(int count, wchar_t **words) {
  HANDLE prints[MAXIMUM_WAIT_OBJECTS];
  for (int at = 1; at < count; at++) prints[at - 1] = CreateThread(nullptr, 0, print, words[at], 0, nullptr);
  WaitForMultipleObjects(count - 1, prints, TRUE, INFINITE);
  DWORD failed = 0;
  for (int at = 1; at < count && !failed; at++) GetExitCodeThread(prints[at - 1], &failed);
  return failed;
}
