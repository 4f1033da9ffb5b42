/*
 * Turns failures into exceptions whose text is put together in the constructor: from the place in
 * the source, from a message identifier with its parameters, or from the kind of file failure. The
 * Generate functions throw, while FromSystem only returns its exception for the caller to throw.
 */
#include "base/Error.h"

#include "base/UnicodeString.h"

#include <cerrno>
#include <iostream>

namespace Brindle {

static std::string describeInternalError(std::string_view what, const std::source_location& place)
{
	return "internal error: " + std::string(what) + " (" + place.file_name() + ":" + std::to_string(place.line()) +
	       ", " + place.function_name() + ")";
}

static std::string describeCheck(CError error, std::initializer_list<std::u16string_view> parameters)
{
	std::string text(error.MessageId());
	std::string_view separator = ": ";
	for (std::u16string_view parameter : parameters) {
		// Parameters left out are empty. With the second one empty the text is "ID: first, third",
		// but the exception still keeps all three at their places.
		if (parameter.empty())
			continue;
		text.append(separator).append(Utf8Str(parameter));
		separator = ", ";
	}
	return text;
}

static std::string_view describeFailure(TFileFailure failure)
{
	switch (failure) {
	case TFileFailure::NotFound:
		return "file not found";
	case TFileFailure::AccessDenied:
		return "access denied";
	case TFileFailure::BadSeek:
		return "no such position in the file";
	case TFileFailure::DiskFull:
		return "disk full";
	// Shares the general text behind the switch, which also serves a value outside the
	// enumeration.
	case TFileFailure::Generic:
		break;
	}
	return "the file can't be read or written";
}

// Several system errors fall into one kind: a file where the path needs a directory is not found,
// a read-only file system denies access, and a file over the size limit counts as a full disk.
// BadSeek never comes from here; CFile raises it itself.
static TFileFailure failureOf(int systemError)
{
	switch (systemError) {
	case ENOENT:
	case ENOTDIR:
	case ENAMETOOLONG:
		return TFileFailure::NotFound;
	case EACCES:
	case EPERM:
	case EROFS:
	case EISDIR:
	case ETXTBSY:
		return TFileFailure::AccessDenied;
	case ENOSPC:
	case EDQUOT:
	case EFBIG:
		return TFileFailure::DiskFull;
	default:
		return TFileFailure::Generic;
	}
}

CInternalException::CInternalException(std::string_view what, std::source_location place)
	: CException(describeInternalError(what, place)), place(place)
{
}

CCheckException::CCheckException(CError error, std::u16string_view first, std::u16string_view second,
                                 std::u16string_view third)
	: CException(describeCheck(error, {first, second, third})),
	  error(error),
	  parameters{std::u16string(first), std::u16string(second), std::u16string(third)}
{
}

CFileException::CFileException(TFileFailure failure, std::u16string_view fileName)
	: CException(std::string(describeFailure(failure)) + ": " + Utf8Str(fileName)), failure(failure), fileName(fileName)
{
}

CFileException CFileException::FromSystem(int systemError, std::u16string_view fileName)
{
	return CFileException(failureOf(systemError), fileName);
}

void GenerateInternalError(std::string_view what, std::source_location place) { throw CInternalException(what, place); }

void GenerateCheck(CError error, std::u16string_view first, std::u16string_view second, std::u16string_view third)
{
	throw CCheckException(error, first, second, third);
}

void ThrowMemoryException() { throw CMemoryException(); }

// Flushed at once, so the text is out even if the process ends abruptly. No line end is added.
void WriteTrace(std::string_view text) { std::clog << text << std::flush; }

} // namespace Brindle
