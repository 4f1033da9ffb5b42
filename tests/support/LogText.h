#pragma once

#include "base/TemporaryFile.h"
#include "foundation/XmlLog.h"
#include "support/XmlLogReader.h"

// What write(log) leaves in a debug log.
template <class TWrite>
CLogElement WriteToLog(TWrite write)
{
	const CTemporaryFile file;
	CXmlLog log(file.Name());
	write(log);
	log.Close();
	return CXmlLogReader(file.Name()).Root();
}
