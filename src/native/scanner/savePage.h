// Makes a .bmp file of what a driver calls a picture: its sizes may be wrong, its memory smaller than they say, or none.
#pragma once
#include <windows.h>
#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <string>

enum class Saved { yes, notAPicture, notWritten };

/** Where the pixels begin and end, from the start of the header; nothing when this is no picture that lies in `size` bytes. */
struct Pixels { uint64_t start, end; };
inline Pixels pixelsIn(const BITMAPINFOHEADER &head, uint64_t size) {
  const WORD depth = head.biBitCount;
  const bool isKnown = depth == 1 || depth == 4 || depth == 8 || depth == 16 || depth == 24 || depth == 32;
  const bool hasMasks = head.biCompression == BI_BITFIELDS && (depth == 16 || depth == 32);
  if (!isKnown || (head.biCompression != BI_RGB && !hasMasks)) return {};
  if (head.biSize < sizeof head || head.biSize > sizeof(BITMAPV5HEADER) || head.biClrUsed > 256) return {};
  if (head.biWidth <= 0 || head.biHeight == 0) return {};

  const DWORD colours = head.biClrUsed ? head.biClrUsed : depth <= 8 ? 1u << depth : 0;
  const DWORD masks = hasMasks && head.biSize == sizeof head ? 3 : 0;
  const uint64_t start = head.biSize + (masks + colours) * sizeof(DWORD);
  const uint64_t row = (static_cast<uint64_t>(head.biWidth) * depth + 31) / 32 * 4;
  const uint64_t rows = std::abs(static_cast<int64_t>(head.biHeight));
  if (size < start || (size - start) / row < rows) return {};
  return {start, start + row * rows};
}

/** In pieces: a page can have hundreds of megabytes, which folders on a server don't take at once. */
inline bool writeAll(HANDLE file, const void *from, uint64_t size) {
  constexpr uint64_t PIECE = 16 << 20;
  auto bytes = static_cast<const BYTE *>(from);
  for (DWORD written; size; bytes += written, size -= written)
    if (!WriteFile(file, bytes, static_cast<DWORD>(std::min(size, PIECE)), &written, nullptr) || !written) return false;
  return true;
}

/** The antivirus may still be looking at the file. */
inline bool giveName(const std::wstring &from, const std::wstring &to) {
  for (int attempts = 50; !MoveFileExW(from.c_str(), to.c_str(), 0); Sleep(100)) {
    const DWORD reason = GetLastError();
    if (--attempts == 0 || (reason != ERROR_SHARING_VIOLATION && reason != ERROR_ACCESS_DENIED)) return false;
  }
  return true;
}

/** Of a resolution: 40 pixels per inch. What is below stands for none. */
constexpr LONG LEAST_PER_METRE = 1575;

inline Saved savePicture(const void *picture, uint64_t size, LONG perMetre, const std::wstring &path) {
  constexpr DWORD FILE_HEAD = sizeof(BITMAPFILEHEADER);
  BITMAPINFOHEADER head;
  if (!picture || size < sizeof head) return Saved::notAPicture;
  memcpy(&head, picture, sizeof head);
  const auto [start, end] = pixelsIn(head, std::min<uint64_t>(size, MAXDWORD - FILE_HEAD));
  if (!end) return Saved::notAPicture;
  if (head.biXPelsPerMeter < LEAST_PER_METRE && perMetre) head.biXPelsPerMeter = head.biYPelsPerMeter = perMetre;

  const BITMAPFILEHEADER fileHead = {0x4d42, static_cast<DWORD>(FILE_HEAD + end), 0, 0, static_cast<DWORD>(FILE_HEAD + start)};
  const std::wstring begun = path + L".part";
  const HANDLE file = CreateFileW(begun.c_str(), GENERIC_WRITE, 0, nullptr, CREATE_ALWAYS, FILE_ATTRIBUTE_NORMAL, nullptr);
  if (file == INVALID_HANDLE_VALUE) return Saved::notWritten;
  const bool isWhole = writeAll(file, &fileHead, FILE_HEAD) && writeAll(file, &head, sizeof head) &&
                       writeAll(file, static_cast<const BYTE *>(picture) + sizeof head, end - sizeof head);
  const DWORD reason = GetLastError();
  CloseHandle(file);
  if (isWhole) return giveName(begun, path) ? Saved::yes : Saved::notWritten;
  // A full disk has room for the pages that the core still takes.
  DeleteFileW(begun.c_str());
  SetLastError(reason);
  return Saved::notWritten;
}

/**
 * Writes the picture of a transfer, whose memory then goes. The file gets its name when it is complete. `perMetre` is the
 * resolution that the driver tells beside it, or 0, for pictures that don't tell theirs. After `notWritten`, `GetLastError` tells why.
 */
inline Saved savePage(HANDLE memory, LONG perMetre, const std::wstring &path) {
  if (!memory) return Saved::notAPicture;
  const Saved saved = savePicture(GlobalLock(memory), GlobalSize(memory), perMetre, path);
  const DWORD reason = GetLastError();
  GlobalUnlock(memory);
  GlobalFree(memory);
  SetLastError(reason);
  return saved;
}
