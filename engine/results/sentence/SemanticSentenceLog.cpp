/*
 * Writes a sentence to the debug log as nested XML nodes. WriteToXmlLog fetches the dictionary of
 * the language and hands over to CSentenceLog, which writes the attributes, the structures,
 * whatever no structure reached, the words, links, collocations and views, and finally the sizes.
 * Node scopes define the nesting: what is written while a scope is open lands inside its node. The
 * set of written constituents runs through the whole pass, so the structures have to come before
 * the search for leftovers.
 */
#include "results/sentence/SemanticSentenceLog.h"

#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/file/DictionaryVersionList.h"
#include "modules/compression/ZlibFile.h"
#include "results/sentence/AnalysisViewsImpl.h"
#include "results/sentence/SemanticSentenceImpl.h"

#include <charconv>

using namespace SembraEngine;

std::u16string_view GetNumberedObjectName(const CSemanticDictionary& dictionary, TDictionaryObjectType type,
                                          std::int32_t number)
{
	// A missing name is no error here: the log just shows an empty one.
	const CObjectDebugInfo* const info = FindNumberedObjectDebugInfo(dictionary, type, number);
	return info != nullptr ? info->Name() : std::u16string_view();
}

CUnicodeString FormatWithDecimals(double value, int decimals)
{
	// max_exponent10 is 308 for a double, which makes 340 characters. The longest value takes a
	// sign, 309 digits and a point, so 29 are left for decimals; a caller must not ask for more.
	char digits[std::numeric_limits<double>::max_exponent10 + 32];
	// The fixed form gives 0.5 with three decimals as "0.500", whatever the locale. It adds no
	// terminating null, so the text is delimited by the returned end.
	const char* const end = std::to_chars(digits, std::end(digits), value, std::chars_format::fixed, decimals).ptr;
	return UnicodeStr(std::string_view(std::cbegin(digits), end));
}

namespace {

// One object writes one sentence. It keeps references only, so log, sentence and dictionary have
// to outlive it.
class CSentenceLog {
public:
	CSentenceLog(CXmlLog& log, const CSemanticSentenceImpl& sentence, const CSemanticDictionary& dictionary)
		: log(log), sentence(sentence), dictionary(dictionary)
	{
	}

	void Write(std::u16string_view title)
	{
		const CXmlLogNodeScope node(&log, true, u"SemanticSentence", title, &sentence);
		writeHead();
		for (int structure = 0; structure < sentence.GetStructuresCount(); ++structure)
			writeStructure(structure);
		// Relies on the structures being written by now, since it takes what is not in the written
		// set as left over.
		writeWhatNoStructureHas();
		writeWords();
		writeAllLinks(u"AllNonTreeLinks", sentence.NonTreeLinks);
		writeAllLinks(u"ExternalNonTreeLinks", sentence.ExternalNonTreeLinks);
		writeCollocations();
		writeViews();
		writeSizes();
		if (const ISemanticSentence* const alternatives = sentence.GetSentenceWithAlternatives()) {
			// Nothing makes it one of the same language, and numbers mean something only in their own dictionary.
			const CSemanticDictionaryPtr own = GetSemanticDictionary(alternatives->GetLanguage());
			// A new object starts with an empty written set, so the constituents of the two
			// sentences are not mixed up. As the node of this sentence is still open, the other
			// one is nested in it. The recursion ends at a sentence without alternatives.
			CSentenceLog(log, static_cast<const CSemanticSentenceImpl&>(*alternatives), own.Get())
				.Write(u"SentenceWithAlternatives");
		}
	}

private:
	using CNode = CSemanticConstituentImpl;
	// A child that has a conjunct behind it.
	using CConjoinedChild = std::pair<const CNode*, int>;

	CXmlLog& log;
	const CSemanticSentenceImpl& sentence;
	const CSemanticDictionary& dictionary;
	// Shared by all structures of the sentence: a constituent gets its full node where it is met
	// first and a link to that node afterwards.
	CWrittenConstituents written;

	void writeHead()
	{
		// A new sentence type needs a line here to be logged by its name.
		static constexpr std::pair<TSentenceType, std::u16string_view> typeNames[] = {
			{ST_Lexical, u"ST_Lexical"},
			{ST_SemanticTree, u"ST_SemanticTree"},
			{ST_BestSyntacticTree, u"ST_BestSyntacticTree"},
			{ST_SemanticGraph, u"ST_SemanticGraph"}};
		log.AddStringAttribute(u"GUID", sentence.GetGuid());
		log.AddStringAttribute(u"Language", GetLanguageName(sentence.GetLanguage()));
		AddFlagAttribute(log, u"AreAllWordsReadyForCompilation", sentence.AreAllWordsReadyForCompilation());
		AddFlagAttribute(log, u"IsEmergencyAnalysed", sentence.IsEmergencyAnalysed());
		AddFlagAttribute(log, u"IsBeginTruncated", sentence.IsBeginTruncated());
		AddFlagAttribute(log, u"IsEndTruncated", sentence.IsEndTruncated());
		log.AddStringAttribute(u"SentenceType", GetEnumeratorName(typeNames, sentence.GetSentenceType()));
	}

	// --- Structures

	void writeStructure(int structure)
	{
		const CXmlLogNodeScope node(&log, true, u"SyntacticStructure", Format(u"Structure%0", {UnicodeStr(structure)}),
		                            nullptr, XNF_UseChildTreePreview);
		log.AddStringAttribute(u"Quality", FormatWithDecimals(sentence.GetStructureQuality(structure), 3));
		AddFlagAttribute(log, u"IsCorrectlyAnalysed", sentence.IsStructureCorrectlyAnalysed(structure));

		// Starts afresh for each structure, unlike the written set. A constituent that an earlier
		// structure has already written must still be walked here, or its conjunctions would be
		// lost for this structure.
		CWrittenConstituents visited;
		CArray<CConjoinedChild> conjoined;
		for (int i = 0; i < sentence.GetStructureRootsCount(); ++i) {
			const auto& root = static_cast<const CNode&>(sentence.GetStructureRoot(i));
			// A root is shown under its first structure only. One that belongs to structures 0 and
			// 2 appears in Structure0.
			if (root.GetFirstStructureNumber() != structure)
				continue;
			WriteSemanticConstituent(log, root, dictionary, written);
			collectConjoinedChildren(root, structure, visited, conjoined);
		}
		// Nothing was visited, so no root is shown here and the links would have no tree to refer
		// to.
		if (visited.empty())
			return;
		writeLinksOfStructure(u"NonTreeLinks", sentence.NonTreeLinks, structure);
		writeLinksOfStructure(u"ExternalNonTreeLinks", sentence.ExternalNonTreeLinks, structure);
		// The node is opened only if there are conjunctions, and stays open until the method ends,
		// so that the loop below writes into it.
		const CXmlLogNodeScope links(&log, !conjoined.empty(), u"ConjunctionLinks", {}, nullptr, XNF_KeepOrder);
		for (const auto& [parent, child] : conjoined)
			writeConjunctionLink(*parent, child, structure);
	}

	// Walks down depth first along the first link of each child and appends a pair after the
	// subtree of that child, so inner conjunctions come before the outer one.
	static void collectConjoinedChildren(const CNode& parent, int structure, CWrittenConstituents& visited,
	                                     CArray<CConjoinedChild>& conjoined)
	{
		// The structure is tested first, so visited gets nothing but members of this structure,
		// and an empty set means that none was found. The failed insertion stops a second walk
		// through a constituent with several parents.
		if (!parent.HasStructureNumber(structure) || !visited.insert(&parent).second)
			return;
		for (int child = 0; child < parent.GetChildAlternativeCount(); ++child) {
			// Without links there is no link 0 to follow.
			if (parent.GetChildLinkCount(child) == 0)
				continue;
			collectConjoinedChildren(static_cast<const CNode&>(parent.GetChildLink(child, 0).GetChild()), structure,
			                         visited, conjoined);
			// A conjunction joins a child to the next one, so the last child cannot begin a pair.
			// With three children joined in a row, the pairs are for children 0 and 1.
			if (child + 1 < parent.GetChildAlternativeCount() && parent.HasConjunction(child))
				conjoined.emplace_back(&parent, child);
		}
	}

	void writeConjunctionLink(const CNode& parent, int head, int structure)
	{
		// A child can have several links, one for each variant. Those of other structures are left
		// out, and a constituent reached by two links is listed once.
		const auto variantsOf = [&](int child) {
			CArray<CNode*> variants;
			for (int i = 0; i < parent.GetChildLinkCount(child); ++i) {
				const auto& link = static_cast<const CSemanticTreeLink&>(parent.GetChildLink(child, i));
				if (link.HasStructureNumber(structure))
					AddOnce(variants, link.Child);
			}
			return variants;
		};
		const CXmlLogNodeScope node(&log, true, u"ConjunctionLink", {}, nullptr, XNF_KeepOrder);
		WriteConstituentLinks(log, variantsOf(head), dictionary, u"Head", u"HeadVariant");
		// The next child exists, because a pair is collected only for a child with another one
		// behind it.
		WriteConstituentLinks(log, variantsOf(head + 1), dictionary, u"Conjunct", u"ConjunctVariants");
		for (const TObjectId rule : parent.GetConjunctionRules(head))
			WriteDictionaryObjectToXML(log, dictionary, TDictionaryObjectType::ConjunctionRule, rule);
	}

	// --- Links outside the tree

	enum class TLinkList : bool { OfSentence, OfStructure };
	static CUnicodeString titleOfLink(int index) { return Format(u"Link%0", {UnicodeStr(index)}); }

	void writeLink(const CSemanticNonTreeLinkImpl& link, int index, TLinkList list)
	{
		const CXmlLogNodeScope node(&log, true, u"NonTreeLink", titleOfLink(index));
		WriteSemanticNonTreeLink(log, link, dictionary);
		if (list == TLinkList::OfStructure) {
			AddFlagAttribute(log, u"IsCommonChildLink",
			                 link.Type == SembraEngine::TNonTreeLinkType::CommonChild, XPF_UseAttributeInTreePreview);
			// The index in the list of the whole sentence, the same number as in the title, so the
			// link can be found again under AllNonTreeLinks.
			log.AddIntAttribute(u"ID", index, XPF_UseAttributeInTreePreview);
		}
	}
	// The list makes no difference for external links. The parameter is there so that the
	// templates below can call both overloads alike.
	void writeLink(const CSemanticExternalNonTreeLinkImpl& link, int index, TLinkList)
	{
		const CXmlLogNodeScope node(&log, true, u"ExternalNonTreeLink", titleOfLink(index));
		WriteSemanticExternalNonTreeLink(log, link, dictionary);
	}

	template <class TLinks>
	void writeLinksOfStructure(std::u16string_view name, const TLinks& links, int structure)
	{
		// Filters indexes and not links, because the title needs the original position: links 1
		// and 4 stay Link1 and Link4. The view cannot be const, as a filter view has to be mutable
		// to be walked.
		auto indexes = std::views::iota(0, static_cast<int>(links.size())) |
		               std::views::filter([&](int index) { return links[index]->HasStructureNumber(structure); });
		const CXmlLogNodeScope node(&log, !indexes.empty(), name, {}, nullptr, XNF_KeepOrder);
		for (const int index : indexes)
			writeLink(*links[index], index, TLinkList::OfStructure);
	}

	template <class TLinks>
	void writeAllLinks(std::u16string_view title, const TLinks& links)
	{
		WriteArrayNode(log, title, std::views::iota(0, static_cast<int>(links.size())),
		               [&](int index) { writeLink(*links[index], index, TLinkList::OfSentence); });
	}

	// --- The rest

	void writeCore(const CSemanticCoreImpl& core) { WriteSemanticCoreToXml(log, core, dictionary, TLoggedForms::None); }

	void writeWhatNoStructureHas()
	{
		CHashSet<const CSemanticCoreImpl*> writtenCores;
		// A copy of what is written, to which the children of unwritten constituents are added. If
		// neither A nor its child B is written, B is hanging and A is loose; writing A then brings
		// B along below it.
		CWrittenConstituents hanging = written;
		for (const auto& constituent : sentence.GetOwnConstituents()) {
			if (written.contains(constituent.get()))
				writtenCores.insert(constituent->Core);
			else
				constituent->ForEachChildLink([&](const CSemanticTreeLink& link) { hanging.insert(link.Child); });
		}
		// Tests the copy and not the written set, which grows while the loose constituents are
		// being written.
		const auto isLoose = [&](const auto& constituent) { return !hanging.contains(constituent.get()); };
		WriteArrayNode(log, u"ConstituentsWithoutParent", sentence.GetOwnConstituents() | std::views::filter(isLoose),
		               [this](const auto& one) { WriteSemanticConstituent(log, *one, dictionary, written); });
		const auto isUnused = [&](const auto& core) { return !writtenCores.contains(core.get()); };
		WriteArrayNode(log, u"CoresWithoutConstituent", sentence.GetOwnCores() | std::views::filter(isUnused),
		               [this](const auto& core) { writeCore(*core); });
	}

	void writeWords()
	{
		CXmlLogNodeScope cores(&log, true, u"Array", u"AllCores");
		for (const auto& core : sentence.GetOwnCores())
			writeCore(*core);
		// Closed by hand, since otherwise LogCoords would end up inside AllCores.
		cores.Close();

		CXmlLogNodeScope coords(&log, true, u"Array", u"LogCoords");
		for (int i = 0; i < sentence.GetLogCoordsCount(); ++i)
			writeLogCoord(sentence.GetLogCoord(i), i);
		coords.Close();

		// Both arrays are closed by now, so these attributes belong to the sentence node.
		if (sentence.GenericGraphBegin != -1 || sentence.GenericGraphEnd != -1) {
			log.AddIntAttribute(u"GenericGraphBeginTextPosition", sentence.GenericGraphBegin);
			log.AddIntAttribute(u"GenericGraphEndTextPosition", sentence.GenericGraphEnd);
		}
	}

	void writeLogCoord(const CSemanticLogCoord& coord, int index)
	{
		const CXmlLogNodeScope node(
			&log, true, u"LogCoord",
			Format(u"%0_(%1, %2)", {UnicodeStr(index), UnicodeStr(coord.Begin), UnicodeStr(coord.End)}), &coord);
		log.AddIntAttribute(u"Begin", coord.Begin);
		log.AddIntAttribute(u"End", coord.End);
		AddFlagAttribute(log, u"IsComposite", coord.IsComposite);
		AddFlagAttribute(log, u"IsBeginOfApprovedWord", coord.IsBeginOfApprovedWord);
		log.AddStringAttribute(u"BreakQuality", FormatWithDecimals(coord.BreakQuality, 3));
		const CXmlLogNodeScope punctuators(&log, !coord.Punctuators.empty(), u"Punctuators");
		for (int i = 0; i < coord.Punctuators.size(); ++i)
			writePunctuator(coord, i);
	}

	void writePunctuator(const CSemanticLogCoord& coord, int index)
	{
		constexpr auto type = TDictionaryObjectType::Punctuator;
		const auto& [number, begin, end] = coord.Punctuators[index];
		// Number -1 marks a punctuator that the dictionary does not have, and there is nothing to
		// look up for it.
		const CXmlLogNodeScope node(&log, true, u"PunctuatorData",
		                            number != -1 ? GetNumberedObjectName(dictionary, type, number) : u"NotFound");
		if (number != -1)
			WriteNumberedObject(log, dictionary, type, number, u"Punctuator");
		log.AddIntAttribute(u"BeginPos", begin);
		log.AddIntAttribute(u"EndPos", end);
		// The list can be shorter than the number of structures, so its own size is the limit. A
		// punctuator ignored in structures 0 and 2 gets one attribute for each.
		for (int structure = 0; structure < std::ssize(coord.IgnoredInStructure); ++structure) {
			if (coord.IgnoredInStructure[structure].Contains(index))
				log.AddStringAttribute(u"IgnoredInStructure", UnicodeStr(structure));
		}
	}

	void writeCollocations()
	{
		const CXmlLogNodeScope node(&log, sentence.GetCollocationMatchesCount() > 0, u"Collocations");
		for (const auto& match : sentence.Collocations.GetMatches())
			WriteCollocationMatch(log, dictionary, *match);
	}

	void writeViews()
	{
		const auto writeAll = [this](std::u16string_view title, const auto& views, auto write) {
			WriteArrayNode(log, title, views, [&](const auto& view) { write(log, *view, dictionary); });
		};
		writeAll(u"GenericConstituents", sentence.GenericConstituents, WriteGenericConstituentToXml);
		writeAll(u"IntermediateConstituents", sentence.IntermediateConstituents, WriteIntermediateConstituentXml);
		// The constituents serve the templates, so without a template neither list is written.
		if (!sentence.MatchedEllipsisTemplates.empty()) {
			const CXmlLogNodeScope node(&log, true, u"Array", u"MatchedEllipsisTemplates");
			writeAll(u"Constituents", sentence.MatchedEllipsisTemplateConstituents,
			         WriteMatchedEllipsisTemplateConstituentToXml);
			writeAll(u"EllipsisTemplates", sentence.MatchedEllipsisTemplates, WriteMatchedEllipsisTemplateToXml);
		}
		if (sentence.LexicalResult)
			sentence.LexicalResult->WriteToXml(log, {&dictionary});
	}

	// By storing it and loading a copy.
	void writeSizes()
	{
		const CXmlLogNodeScope node(&log, true, u"Size");
		CMemoryFile file;
		Zlib::CZlibFile compressing(file, TArchiveDirection::Storing);
		CArchive storing(compressing, TArchiveDirection::Storing);
		// Serialize is not const because it loads as well as stores.
		const_cast<CSemanticSentenceImpl&>(sentence).Serialize(storing);
		// The position in the archive counts the bytes before compression.
		log.AddIntAttribute(u"Disk", static_cast<std::int32_t>(storing.GetPosition()));
		// The archive is closed before the compressor and both before the length is taken, so that
		// bytes still held in either have reached the file.
		storing.Close();
		compressing.Close();
		log.AddIntAttribute(u"Compressed Disk", static_cast<std::int32_t>(file.GetLength()));

		file.Seek(0, TSeekFrom::Begin);
		Zlib::CZlibFile expanding(file, TArchiveDirection::Loading);
		CArchive loading(expanding, TArchiveDirection::Loading);
		const std::size_t before = sentence.GetAllocatedMemory();
		const auto copy = MakeObject<CSemanticSentenceImpl>();
		copy->Serialize(loading);
		// The copy is still alive here, so the difference is what it takes up. The figure holds
		// only if nothing else uses the same memory manager in between.
		log.AddIntAttribute(u"RAM", static_cast<std::int32_t>(sentence.GetAllocatedMemory() - before));
	}
};

} // namespace

void CSemanticSentenceImpl::WriteToXmlLog(CXmlLog& log) const
{
	// Comes first because the rest is costly: the sentence is even stored and loaded again for its
	// sizes.
	if (!log.IsEnabled())
		return;
	// Held until the end of the method, since CSentenceLog keeps just a reference to the
	// dictionary.
	const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(language);
	CDictionaryVersionList versions;
	versions.Add(GetDictionaryVersion(dictionary.Get()));
	log.AddStringAttribute(u"SemanticDictionaryVersions", versions.ToString());
	CSentenceLog(log, *this, dictionary.Get()).Write(text);
}

void CSemanticSentenceImpl::WriteToXmlLogFile(std::u16string_view fileName) const
{
	CXmlLog log(fileName);
	WriteToXmlLog(log);
	log.Close();
}
