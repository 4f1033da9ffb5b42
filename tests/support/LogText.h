#pragma once

#include "base/TemporaryFile.h"
#include "foundation/XmlLog.h"
#include "support/XmlLogReader.h"

// What write(log) leaves in a debug log, as deep as it is looked at.
template <class TWrite>
CLogElement WriteToLog(TWrite write, int depth = CXmlLogReader::WholeTree)
{
	const CTemporaryFile file;
	CXmlLog log(file.Name());
	write(log);
	log.Close();
	return CXmlLogReader(file.Name(), depth).Root();
}
