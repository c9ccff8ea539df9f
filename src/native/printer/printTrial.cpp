// A program that prints PDF files on « Ostrel PDF », all at once, for the tests: their sizes in bytes are its
// arguments.
#include <windows.h>
#include <winspool.h>
#include <algorithm>
#include <string>

static DWORD WINAPI print(void *size) {
  std::string text = "%PDF-1.7\n";
  text.resize((size_t)size - 6, 'x');
  text += "\n%%EOF";
  HANDLE printer;
  DOC_INFO_1W document = {(LPWSTR)L"Délibération", nullptr, (LPWSTR)L"RAW"};
  DWORD written;
  if (!OpenPrinterW((LPWSTR)L"Ostrel PDF", &printer, nullptr)) return 1;
  bool isDone = StartDocPrinterW(printer, 1, (BYTE *)&document);
  for (size_t at = 0; isDone && at < text.size(); at += written)
    isDone = WritePrinter(printer, &text[at], std::min<size_t>(4096, text.size() - at), &written);
  isDone = EndDocPrinter(printer) && isDone;
  ClosePrinter(printer);
  return !isDone;
}

int wmain(int count, wchar_t **words) {
  HANDLE prints[MAXIMUM_WAIT_OBJECTS];
  for (int at = 1; at < count; at++)
    prints[at - 1] = CreateThread(nullptr, 0, print, (void *)wcstoull(words[at], nullptr, 10), 0, nullptr);
  WaitForMultipleObjects(count - 1, prints, TRUE, INFINITE);
  DWORD failed = 0;
  for (int at = 1; at < count && !failed; at++) GetExitCodeThread(prints[at - 1], &failed);
  return failed;
}
