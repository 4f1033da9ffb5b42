#pragma once

#include "base/Path.h"
#include "foundation/XmlLog.h"

// A log that is shown once it is complete.
class CTemporaryLog {
public:
	explicit CTemporaryLog(std::u16string_view extension = u"tmp")
		: path(TempFile::New(u"Sembra", extension)), Log(path)
	{
	}

	void Show()
	{
		Log.Close();
		OpenXmlLogInViewer(path);
	}

private:
	const CUnicodeString path;

public:
	CXmlLog Log;
};
