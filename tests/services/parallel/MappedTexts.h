/*
 * Gives the tests two helpers: one turns a text into the semantic sentences of a fresh analysis,
 * the other runs an operation and parses the log that it hands to the viewer.
 */
#pragma once

#include "sembra/SemanticSentenceMapper.h"
#include "support/HiddenViewer.h"
#include "support/TreeEngine.h"
#include "support/XmlLogReader.h"

#include <sys/stat.h>

using CSentences = std::vector<CPtr<const ISemanticSentence>>;

inline CSentences AnalyseMeaning(std::string_view text, std::uint16_t language = English,
                                 const AnalysisParameters& parameters = {.MatchCollocations = true})
{
	CTreeEngine engine(language);
	engine.Parameters = parameters;
	CSentences sentences;
	for (const AnalysisResultItem& result : engine.Analyze(text))
		sentences.push_back(result.Sentence);
	return sentences;
}

// The debug log that an operation shows in the viewer.
template <class TOperation>
CLogElement ReadShownLog(TOperation operation)
{
	const CHiddenViewer hiddenViewer;
	const std::string pipe = testing::TempDir() + "viewer" + std::to_string(getpid());
	std::ofstream(hiddenViewer.Path) << "#!/bin/sh\nprintf '%s' \"$*\" > '" << pipe << "'\n";
	std::filesystem::permissions(hiddenViewer.Path, std::filesystem::perms::owner_all);
	// The pipe must exist before the operation runs, or the script's redirection would create a
	// plain file. The operation must not wait for the viewer, whose write blocks until the pipe is
	// opened for reading below.
	EXPECT_EQ(mkfifo(pipe.c_str(), 0600), 0);
	operation();
	std::string log;
	std::getline(std::ifstream(pipe), log); // waits for the viewer
	std::filesystem::remove(pipe);
	return CXmlLogReader(UnicodeStr(log)).Root();
}
