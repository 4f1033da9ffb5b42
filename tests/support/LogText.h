#pragma once

#include "base/Path.h"
#include "foundation/XmlLog.h"
#include "support/XmlLogReader.h"

// What write(log) leaves in a debug log.
template <class TWrite>
CLogElement WriteToLog(TWrite write)
{
	const CUnicodeString path = TempFile::New(u"log", u".bin");
	CXmlLog log(path);
	write(log);
	log.Close();
	const CXmlLogReader reader(path);
	TempFile::Delete(path);
	return reader.Root();
}
