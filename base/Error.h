#pragma once

#include <cstdint>
#include <exception>
#include <source_location>
#include <string>
#include <string_view>

namespace Brindle {

// Names a kind of failure that users and hosts may see. Constants of this type are compared by their text.
class CError {
public:
	constexpr explicit CError(std::string_view messageId) : messageId(messageId) {}

	constexpr std::string_view MessageId() const { return messageId; }
	constexpr bool operator==(const CError&) const = default;

private:
	std::string_view messageId;
};

inline constexpr CError ERR_BAD_ARCHIVE("ERR_BAD_ARCHIVE");
inline constexpr CError ERR_BAD_ARCHIVE_VERSION("ERR_BAD_ARCHIVE_VERSION");
inline constexpr CError ERR_BAD_INI_FILE("ERR_BAD_INI_FILE");
inline constexpr CError ERR_MODULE_NOT_LOADED("ERR_MODULE_NOT_LOADED");
inline constexpr CError ERR_BAD_MODULE_VERSION("ERR_BAD_MODULE_VERSION");
inline constexpr CError ERR_UNKNOWN_CLASS_NAME("ERR_UNKNOWN_CLASS_NAME");
inline constexpr CError ERR_CLASS_NOT_READY("ERR_CLASS_NOT_READY");

// Exceptions own their texts on the process heap, so they outlive any scoped memory manager.
class CException : public std::exception {
public:
	const char* what() const noexcept override { return text.c_str(); }

protected:
	explicit CException(std::string text) : text(std::move(text)) {}

private:
	std::string text;
};

// A broken invariant: a mistake in this program or its caller, never an answer to bad input.
class CInternalException : public CException {
public:
	CInternalException(std::string_view what, std::source_location place);

	const std::source_location& Place() const { return place; }

private:
	std::source_location place;
};

// Something outside is not as it must be: a message identifier and its parameters.
class CCheckException : public CException {
public:
	CCheckException(CError error, std::u16string_view first, std::u16string_view second, std::u16string_view third);

	CError Error() const { return error; }
	const std::u16string& Parameter(int index) const { return parameters[index]; }

private:
	CError error;
	std::u16string parameters[3];
};

enum class TFileFailure { Generic = 1, NotFound = 2, AccessDenied = 5, BadSeek = 9, DiskFull = 13 };

class CFileException : public CException {
public:
	CFileException(TFileFailure failure, std::u16string_view fileName);
	// What a call of the operating system reported through errno.
	static CFileException FromSystem(int systemError, std::u16string_view fileName);

	TFileFailure Failure() const { return failure; }
	const std::u16string& FileName() const { return fileName; }

private:
	TFileFailure failure;
	std::u16string fileName;
};

class CMemoryException : public CException {
public:
	CMemoryException() : CException("out of memory") {} // short enough to need none
};

[[noreturn]] void GenerateInternalError(std::string_view what,
                                        std::source_location place = std::source_location::current());
[[noreturn]] void GenerateCheck(CError error, std::u16string_view first = {}, std::u16string_view second = {},
                                std::u16string_view third = {});
[[noreturn]] void ThrowMemoryException();

// Raises an internal error unless the invariant holds.
inline void Verify(bool invariant, std::string_view what = "broken invariant",
                   std::source_location place = std::source_location::current())
{
	if (!invariant) [[unlikely]]
		GenerateInternalError(what, place);
}

// Tells developers who watch the process what is odd, but no failure.
void WriteTrace(std::string_view text);

} // namespace Brindle
