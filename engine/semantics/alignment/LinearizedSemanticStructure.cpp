/*
 * Keeps the words of a fragment with the classes they may have and the links between them, and
 * writes all of it to an XML log. A link is owned by its child word, while the parent holds a
 * plain pointer to it, so both lists are filled together when the link is made. Variants of a link
 * name classes by their index in the two words, so those classes have to be in the words before
 * the link is logged. The variants are sorted by key, on which lookup and insertion both rely. The
 * log goes from fragment to word to link and changes nothing.
 */
#include "semantics/alignment/LinearizedSemanticStructure.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/expressions/CollocationLog.h"
#include "dictionary/words/SemanticClass.h"

namespace LinearizedSemanticStructure {

// Callers must expect null: a part of a term below its root has nothing to compare. The root
// answers with the class of the whole collocation, looked up in the dictionary of the item, and
// not with its own Class.
const CSemanticClass* CLexicalClassEntry::GetComparedClass() const
{
	if (CollocationItem == nullptr)
		return Class;
	if (!CollocationItem->IsRoot())
		return nullptr;
	return CSemanticDictionary::Of(CollocationItem).GetClass(CollocationItem->GetCollocation().GetClass());
}

// ==== Links

static auto findVariantPlace(auto& variants, const CWordLinkKey& key)
{
	// Works only while the variants are sorted. Keys compare by parent class, then child class,
	// then slot, so (0, 2, 5) stands before (1, 0, 0). The answer is the equal key or the place
	// where a new one keeps the order.
	return std::ranges::lower_bound(variants, key, {}, &CWordLinkVariant::Key);
}

bool CWordLink::HasVariant(const CWordLinkKey& key) const
{
	const auto place = findVariantPlace(variants, key);
	return place != variants.end() && place->Key == key;
}

// A known key gets no second variant, so HasVariant and the log meet it once.
void CWordLink::AddVariant(const CWordLinkKey& key, CQuality quality)
{
	const auto place = findVariantPlace(variants, key);
	if (place != variants.end() && place->Key == key)
		place->Quality = std::max(place->Quality, quality);
	else
		variants.insert(place, {key, quality});
}

// ==== Words

int CWord::AddLexicalClass(const CSemanticClass* lexicalClass, const CCollocationItem* item, CQuality quality)
{
	// Class and item together make the entry. One class may be there twice, as itself and as a
	// part of a term, and each has its own index.
	const auto known = std::ranges::find_if(lexicalClasses, [&](const CLexicalClassEntry& entry) {
		return entry.Class == lexicalClass && entry.CollocationItem == item;
	});
	// Taken before push_back, which may move the array and leave the iterator dangling. For a
	// class that is not found it is the old size, which is the index the new entry gets: 3 in a
	// word that has three.
	const int index = static_cast<int>(known - lexicalClasses.begin());
	if (known == lexicalClasses.end())
		lexicalClasses.push_back({lexicalClass, item, quality});
	else
		known->Quality = std::max(known->Quality, quality);
	return index;
}

// There is at most one link for each parent, since AddParentLink looks here before it makes one. A
// null parent is searched like the others and finds the link without a parent.
const CWordLink* CWord::FindParentLink(const CWord* parent) const
{
	const auto link = std::ranges::find(parentLinks, parent, [](const auto& candidate) { return candidate->Parent; });
	return link != parentLinks.end() ? link->get() : nullptr;
}

CWordLink& CWord::AddParentLink(CWord* parent, const CWordLinkKey& key, CQuality quality)
{
	CWordLink* link = const_cast<CWordLink*>(FindParentLink(parent));
	if (link != nullptr) {
		link->AddVariant(key, quality);
		return *link;
	}
	parentLinks.push_back(std::make_unique<CWordLink>(parent, *this));
	link = parentLinks.back().get();
	// The link must be in both lists or in neither. Entering it in the parent's list is the last
	// step that can fail, so when the new link is dropped here, no parent points to it.
	try {
		link->AddVariant(key, quality);
		if (parent != nullptr)
			parent->childLinks.push_back(link);
	} catch (...) {
		parentLinks.pop_back();
		throw;
	}
	return *link;
}

bool CWord::HasParentLinkVariant(const CWord* parent, const CWordLinkKey& key) const
{
	const CWordLink* const link = FindParentLink(parent);
	return link != nullptr && link->HasVariant(key);
}

// The count is read before the list grows, so the Id equals the index of the new word. Words are
// held by pointer, which keeps references to them valid when more are added.
CWord& CFragment::AddWord() { return *words.emplace_back(std::make_unique<CWord>(*this, GetWordCount())); }

// ==== The debug log

static CUnicodeString getName(const CWord& word)
{
	// Comes before the text, so a bracketed word is shown by its kind even if it has text.
	if (word.IsBracketed)
		return word.IsRoot ? u"<Sentence>" : u"<Bracket>";
	if (!word.Text.empty())
		return word.Text;
	if (!word.LexicalClasses().empty() && word.LexicalClasses()[0].Class != nullptr)
		return GetDebugInfoOf(word.LexicalClasses()[0].Class).Name();
	return u"<Empty>";
}

CUnicodeString CWord::GetDisplayName() const
{
	// Word 3 without a position gets "(3)" after its name, and one from 10 to 14 gets "[10-14]".
	return Begin == NoPosition ? Format(u"%0 (%1)", {getName(*this), UnicodeStr(Id)})
	                           : Format(u"%0 [%1-%2]", {getName(*this), UnicodeStr(Begin), UnicodeStr(End)});
}

static void writeClass(CXmlLog& log, const CWord& word, int index, std::u16string_view className,
                       std::u16string_view collocationName)
{
	const CLexicalClassEntry& entry = word.LexicalClasses()[index];
	const CSemanticDictionary& dictionary = word.Fragment.Dictionary;
	// An entry may lack a class, and is then logged with the undefined number.
	const std::int32_t number = entry.Class != nullptr ? entry.Class->GetNumber() : UndefinedClass;
	WriteLexicalClassAttribute(log, dictionary, number, className);
	if (entry.CollocationItem != nullptr)
		WriteCollocationItemLink(log, dictionary, GetObjectId(&dictionary.Header(), entry.CollocationItem),
		                         collocationName);
}

void WriteWordLinkToXml(CXmlLog& log, const CWordLink& link, std::u16string_view title)
{
	if (!log.IsEnabled())
		return;
	log.OpenNode(u"WordLink", title, &link);
	if (link.Parent != nullptr)
		log.AddNodeLink(u"Parent", link.Parent->GetDisplayName(), link.Parent);
	log.AddNodeLink(u"Child", link.Child.GetDisplayName(), &link.Child);
	for (const auto& [key, quality] : link.Variants()) {
		// Without a parent, the ParentClass of the key is no index into anything and must not be
		// looked up.
		if (link.Parent != nullptr)
			writeClass(log, *link.Parent, key.ParentClass, u"ParentClass", u"ParentCollocation");
		writeClass(log, link.Child, key.ChildClass, u"ChildClass", u"ChildCollocation");
		if (key.SemanticSlot != UndefinedSemanticSlot)
			WriteSemanticSlotAttributeByIndex(log, link.Child.Fragment.Dictionary, key.SemanticSlot, u"SemanticSlot");
	}
	log.CloseNode();
}

void WriteWordToXml(CXmlLog& log, const CWord& word)
{
	if (!log.IsEnabled())
		return;
	log.OpenNode(u"Word", word.GetDisplayName(), &word);
	log.AddIntAttribute(u"ID", word.Id);
	AddFlagAttribute(log, u"IsRoot", word.IsRoot);
	AddFlagAttribute(log, u"IsBracketed", word.IsBracketed);
	AddFlagAttribute(log, u"IsSubstitutedProform", word.IsSubstitutedProform);
	log.AddIntAttribute(u"Begin", word.Begin);
	log.AddIntAttribute(u"End", word.End);
	log.AddStringAttribute(u"Text", word.Text);
	for (int i = 0; i < word.LexicalClasses().size(); ++i)
		writeClass(log, word, i, u"LexicalClass" + UnicodeStr(i), u"Collocation" + UnicodeStr(i));
	// Takes both owning and plain pointers, as the two lists differ in that. A link with a parent
	// is logged twice in a fragment, once under either end; without a parent its title is empty.
	const auto writeLinks = [&](std::u16string_view title, const auto& links, auto getOther) {
		if (links.empty())
			return;
		log.OpenNode(u"WordLinkList", title);
		for (const auto& link : links) {
			const CWord* const other = getOther(*link);
			WriteWordLinkToXml(log, *link, other != nullptr ? other->GetDisplayName() : CUnicodeString());
		}
		log.CloseNode();
	};
	writeLinks(u"ParentLinks", word.ParentLinks(), [](const CWordLink& link) { return link.Parent; });
	writeLinks(u"ChildLinks", word.ChildLinks(), [](const CWordLink& link) { return &link.Child; });
	log.CloseNode();
}

void WriteFragmentToXml(CXmlLog& log, const CFragment& fragment, std::u16string_view title)
{
	const CXmlLogNodeScope node(&log, log.IsEnabled(), u"Fragment", title);
	for (const std::unique_ptr<CWord>& word : fragment.Words())
		WriteWordToXml(log, *word);
}

} // namespace LinearizedSemanticStructure
