// What the core reads, as src/main/tools/README.md wants it. Texts of drivers come in here: any letters, of any length.
#pragma once
#include <windows.h>
#include <cstdio>
#include <string>
#include <string_view>

/** Marks a sentence that the core translates. */
constexpr const char *french(const char *sentence) { return sentence; }

inline HANDLE output;

/** Nothing but our lines reaches the core: some drivers still write what their makers once wanted to know. */
inline void keepOutput() {
  const HANDLE self = GetCurrentProcess();
  DuplicateHandle(self, GetStdHandle(STD_OUTPUT_HANDLE), self, &output, 0, FALSE, DUPLICATE_SAME_ACCESS);
  freopen("NUL", "w", stdout);
}

inline void writeLine(std::string line) {
  line += '\n';
  const auto size = static_cast<DWORD>(line.size());
  for (DWORD done = 0, written; done < size; done += written)
    if (!WriteFile(output, line.data() + done, size - done, &written, nullptr) || !written) return;
}

inline std::string utf8(std::wstring_view text) {
  const int length = static_cast<int>(text.size());
  std::string bytes(3 * text.size(), '\0');
  const int size = static_cast<int>(bytes.size());
  bytes.resize(WideCharToMultiByte(CP_UTF8, 0, text.data(), length, bytes.data(), size, nullptr, nullptr));
  return bytes;
}

/** As JSON, on one line. */
inline std::string quoted(std::string_view text) {
  std::string json = "\"";
  for (const char letter : text) {
    if (letter == '"' || letter == '\\') json += '\\';
    json += letter >= 0 && letter < ' ' ? ' ' : letter;
  }
  return json + '"';
}

struct Answer {
  std::string json;
  /** 0 when the command did its work. */
  int code;
};
inline Answer status(std::string_view word) { return {"{\"status\":" + quoted(word) + "}", 0}; }
inline Answer failure(std::string_view sentence) { return {"{\"error\":" + quoted(sentence) + "}", 1}; }

/** No driver is asked to clean up. */
[[noreturn]] inline void endNow(int code) {
  for (;;) TerminateProcess(GetCurrentProcess(), code);
}
