/*
 * Stands between sentence finding and the XML log, so that callers can log without asking whether
 * there is a log. The inline functions test IsOn() and only then build names and call the private
 * write functions, which rely on that test. Those that open a node return a scope in both cases,
 * an idle one when the log is off.
 */
#pragma once

#include "foundation/XmlLog.h"
#include "lexical/sentences/BracketedSegment.h"
#include "lexical/sentences/TextIntervals.h"

// The debug log of sentence finding. While there is none, every call costs a test: not even the length of a text is
// looked for.
class CSentenceFindingLog {
public:
	CSentenceFindingLog() = default;
	// A disabled log becomes null here, once. One that is enabled later isn't noticed by an object
	// that already exists.
	explicit CSentenceFindingLog(CXmlLog* log) : log(log != nullptr && log->IsEnabled() ? log : nullptr) {}

	bool IsOn() const { return log != nullptr; }
	CXmlLog* Get() const { return log; }

	// The node is open as long as the scope lives.
	CXmlLogNodeScope OpenNode(std::u16string_view name, std::u16string_view title) const
	{
		return {log, IsOn(), name, title, nullptr, XNF_KeepOrder};
	}
	// Uses one text as both name and title. A range or a construction goes to its own overload
	// below, since a plain function wins over a template when both match equally well.
	CXmlLogNodeScope OpenNode(const auto& name) const { return IsOn() ? OpenNode(name, name) : noNode(); }
	CXmlLogNodeScope OpenNode(const char16_t* name, int position) const
	{
		// The string made from the number lives until the return statement is done, which is long
		// enough for the view passed on.
		return IsOn() ? OpenNode(name, std::u16string_view(UnicodeStr(position))) : noNode();
	}
	CXmlLogNodeScope OpenNode(const CTextRange& range) const
	{
		return IsOn() ? OpenNode(UnicodeStr(range.Begin) + u" - " + UnicodeStr(range.End)) : noNode();
	}
	CXmlLogNodeScope OpenNode(const CBracketedConstruction& construction) const
	{
		return IsOn() ? OpenNode(u"BracketedConstruction", getLexemeName(construction)) : noNode();
	}

	// The text becomes the name of an attribute without a value. It is taken in whatever type it
	// has, so any conversion for the log waits until after the test.
	void Message(const auto& text) const
	{
		if (IsOn())
			log->AddStringAttribute(text, {});
	}
	// Of a construction.
	void Message(const CBracketedConstruction& construction, const auto& text) const
	{
		if (IsOn())
			log->AddStringAttribute(getDebugName(construction), text);
	}
	void Attribute(const char16_t* name, int value) const
	{
		if (IsOn())
			log->AddIntAttribute(name, value);
	}
	void Attribute(const char16_t* name, std::u16string_view value) const
	{
		if (IsOn())
			log->AddStringAttribute(name, value);
	}
	void States(const CStateQualityList& states) const
	{
		if (IsOn())
			writeStates(states);
	}

	void DumpLexicalSegment(const CLexicalSegment& segment) const
	{
		if (IsOn())
			writeLexicalSegment(segment);
	}
	void LogSegmentMessage(const CBracketedSegment& segment, std::u16string_view message) const
	{
		if (IsOn())
			writeMessage(segment, message);
	}
	void LogSegmentConstruction(const CBracketedSegment& segment) const
	{
		// The name is built behind the test, so nothing is looked up in the dictionary when the
		// log is off.
		if (IsOn())
			writeMessage(segment, getDebugName(*segment.Construction));
	}

	void Link(const CBracketedConstruction& construction) const
	{
		if (IsOn())
			writeLink(construction);
	}

	// How far a segment has come tells what there is to say of it.
	enum class TPassMode { Forward, Backward, Final };
	void DumpSegment(const CBracketedSegment& segment, TPassMode passMode, std::u16string_view caption) const
	{
		if (IsOn())
			writeSegment(segment, passMode, caption);
	}
	void DumpSegmentInPass(const CBracketedSegment& segment, TPassMode passMode) const;
	void DumpGraph(std::u16string_view caption, const CSentenceGraph& graph, TPassMode passMode) const;

private:
	// Null if no log was given or if it was disabled. It isn't owned, so it must outlive this
	// object and its copies.
	CXmlLog* log = nullptr;

	static CXmlLogNodeScope noNode() { return {nullptr, false, {}}; }
	static std::u16string_view getLexemeName(const CBracketedConstruction& construction);
	static CUnicodeString getDebugName(const CBracketedConstruction& construction);
	void writeLink(const CBracketedConstruction& construction) const;
	void writeStates(const CStateQualityList& states) const;
	void writeLexicalSegment(const CLexicalSegment& segment) const;
	void writeMessage(const CBracketedSegment& segment, std::u16string_view message) const;
	void writeSegment(const CBracketedSegment& segment, TPassMode passMode, std::u16string_view caption) const;
};
