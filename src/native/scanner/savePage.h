// Makes a file of what a driver calls a picture: its sizes may be wrong, its memory smaller than they say, or none.
#pragma once
#include <windows.h>
#include <gdiplus.h>
#include <algorithm>
#include <cmath>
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

/** What a page is written from: a picture that lies whole in its memory. */
struct Page {
  /** With the resolution that counts. */
  BITMAPINFOHEADER head;
  BYTE *bytes;
  Pixels pixels;
};

/** As a photograph, or as a PNG where a pixel is one bit: a tenth of the size, and the core is done with it at once. */
inline bool savePacked(const Page &page, const std::wstring &path) {
  constexpr CLSID JPEG = {0x557cf401, 0x1a04, 0x11d3, {0x9a, 0x73, 0, 0, 0xf8, 0x1e, 0xf3, 0x2e}};
  constexpr CLSID PNG = {0x557cf406, 0x1a04, 0x11d3, {0x9a, 0x73, 0, 0, 0xf8, 0x1e, 0xf3, 0x2e}};
  // In per cent: letters keep their edges.
  ULONG quality = 90;
  const Gdiplus::EncoderParameters settings = {1, {{Gdiplus::EncoderQuality, 1, Gdiplus::EncoderParameterValueTypeLong, &quality}}};
  const bool isBlackAndWhite = page.head.biBitCount == 1;
  const auto dpi = static_cast<Gdiplus::REAL>(std::lround(page.head.biXPelsPerMeter * 0.0254));

  Gdiplus::Bitmap picture(reinterpret_cast<BITMAPINFO *>(page.bytes), page.bytes + page.pixels.start);
  if (dpi) picture.SetResolution(dpi, dpi);
  const std::wstring begun = path + L".part";
  const auto saved = picture.Save(begun.c_str(), isBlackAndWhite ? &PNG : &JPEG, isBlackAndWhite ? nullptr : &settings);
  if (saved == Gdiplus::Ok && giveName(begun, path + (isBlackAndWhite ? L".png" : L".jpg"))) return true;
  DeleteFileW(begun.c_str());
  return false;
}

/** As it is. */
inline bool saveBitmap(const Page &page, const std::wstring &path) {
  constexpr DWORD FILE_HEAD = sizeof(BITMAPFILEHEADER);
  const auto [start, end] = page.pixels;
  const BITMAPFILEHEADER fileHead = {0x4d42, static_cast<DWORD>(FILE_HEAD + end), 0, 0, static_cast<DWORD>(FILE_HEAD + start)};
  const std::wstring begun = path + L".part";
  const HANDLE file = CreateFileW(begun.c_str(), GENERIC_WRITE, 0, nullptr, CREATE_ALWAYS, FILE_ATTRIBUTE_NORMAL, nullptr);
  if (file == INVALID_HANDLE_VALUE) return false;
  const bool isWhole = writeAll(file, &fileHead, FILE_HEAD) && writeAll(file, &page.head, sizeof page.head) &&
                       writeAll(file, page.bytes + sizeof page.head, end - sizeof page.head);
  const DWORD reason = GetLastError();
  CloseHandle(file);
  if (isWhole) return giveName(begun, path + L".bmp");
  // A full disk has room again for what the core still does with the pages before.
  DeleteFileW(begun.c_str());
  SetLastError(reason);
  return false;
}

inline Saved savePicture(void *picture, uint64_t size, LONG perMetre, const std::wstring &path) {
  Page page = {{}, static_cast<BYTE *>(picture), {}};
  if (!picture || size < sizeof page.head) return Saved::notAPicture;
  memcpy(&page.head, picture, sizeof page.head);
  page.pixels = pixelsIn(page.head, std::min<uint64_t>(size, MAXDWORD - sizeof(BITMAPFILEHEADER)));
  if (!page.pixels.end) return Saved::notAPicture;
  if (page.head.biXPelsPerMeter < LEAST_PER_METRE) page.head.biXPelsPerMeter = perMetre;
  page.head.biYPelsPerMeter = page.head.biXPelsPerMeter;
  return savePacked(page, path) || saveBitmap(page, path) ? Saved::yes : Saved::notWritten;
}

/**
 * Writes the picture of a transfer, whose memory then goes. The file gets its name when it is complete: `path` with the
 * ending of its format. `perMetre` is the resolution that the driver tells beside it, or 0, for pictures that don't tell
 * theirs. After `notWritten`, `GetLastError` tells why.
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
