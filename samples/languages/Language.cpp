/*
 * Fills the dictionary of one language by name. All classes, of meanings and of words alike, go
 * through addClass into one map, where findClass looks them up, so a name must be added before it
 * is used. Words come from CWords, a small set of grammemes and settings bound to its language:
 * variantOf copies a meaning, addVariant names the copy after the word, and add stores the word
 * and remembers it by lemma and grammemes. Mean and Include rely on that memory.
 */
#include "languages/ClockTimes.h"
#include "languages/Vocabulary.h"

CLanguage::CLanguage(std::uint16_t language, std::u16string_view version, std::u16string_view vocabulary)
	: CDictionary(language)
{
	SetVersion(version);
	SetIdentity(Format(u"%0, version %1", {UnicodeStr(language), version}));
	SetFamily(Format(u"Samples, version %0", {version}));
	QualityParameters.emplace_back(u"BadLexemeForSynthesisPenalty", CQuality::FromReal(-2).Units());
	// Runs ahead of the vocabulary and the other chapters, because looking up a meaning fails
	// until its class has been added.
	DescribeMeanings(*this);
	Vocabulary = std::make_unique<CVocabulary>(*this, vocabulary);
	DescribeMeaningsOfClockTimes(*this);
	DescribeRoles(*this);
	DescribeCommonPunctuation(*this);
}

// Defined here and not in the header, where CVocabulary is only declared: the unique_ptr needs the
// whole type to delete it.
CLanguage::~CLanguage() = default;

TGrammarCategory CLanguage::AddCategory(TGrammarCategoryKind kind, std::u16string_view name, TNames grammemes)
{
	// The first name is also passed as the default, so the list must not be empty.
	return Grammar.AddCategory(
		{std::u16string(name), kind, {grammemes.begin(), grammemes.end()}, std::u16string(*grammemes.begin())});
}

void CLanguage::AddMeanings(std::u16string_view parent, TNames names)
{
	// An empty parent makes root classes. Any other must have been added before.
	CClass* parentClass = parent.empty() ? nullptr : &Meaning(parent);
	for (const std::u16string_view name : names)
		addClass({.Name = std::u16string(name), .Parent = parentClass});
}

std::int32_t CLanguage::Punctuator(std::u16string_view name) const
{
	const std::int32_t number = Punctuators.FindNumber(name);
	Verify(number != UndefinedPunctuator, "no such punctuator: " + Utf8Str(name));
	return number;
}

CWords CLanguage::Words(std::span<const std::u16string_view> names)
{
	std::vector<TGrammeme> grammemes;
	for (const std::u16string_view name : names)
		grammemes.push_back(Grammar.Grammeme(name));
	// The grammemes are part of the key in lexemes, so the same set must give the same key in
	// whatever order it was named.
	std::ranges::sort(grammemes);
	return {*this, std::move(grammemes)};
}

CWords CLanguage::Words(TNames grammemes) { return Words(std::span(grammemes.begin(), grammemes.end())); }

DictionaryWriter::CLexemeDescription& CLanguage::Word(std::u16string_view lemma)
{
	// Searches by lemma alone, which the lexemes map can't do, as its key needs the grammemes too.
	const auto found = std::ranges::find(Lexemes.All(), lemma, &DictionaryWriter::CLexemeDescription::Lemma);
	Verify(found != Lexemes.All().end(), "no such word: " + Utf8Str(lemma));
	return *found;
}

void CLanguage::MeansSeldom(std::u16string_view lexicalClass)
{
	LexicalClass(lexicalClass)
		.PrivateParadigmLevels.push_back(
			SyntParadigms.AddLevel(u"Commonness", {{.Grammeme = u"AnyCommonness", .Quality = -128}}));
}

void CLanguage::IsRarer(const CClass& lexicalClass, double penalty)
{
	// The penalty is given as a positive number and stored negated: 2 becomes a quality of -2.
	Statistics.Frequencies.Classes.push_back({&lexicalClass, CQuality::FromReal(-penalty)});
}

void CLanguage::CountAs(std::u16string_view lexicalClass, std::u16string kind)
{
	// The kind is kept for the word, not for its class, so this looks for the first word that has
	// the class among its variants. Where Another has given a class a second word, the one added
	// earlier is taken. Some word must have the class, since the result is used without a check.
	const CClass* const meaning = &LexicalClass(lexicalClass);
	const auto word = std::ranges::find_if(Lexemes.All(), [&](const DictionaryWriter::CLexemeDescription& lexeme) {
		return std::ranges::count(lexeme.LexicalVariants, meaning) != 0;
	});
	CountedAs.emplace_back(&*word, std::move(kind));
}

CLanguage::CClass& CLanguage::addClass(CClass description)
{
	// Semantic classes, meanings of words and derivates share this map, so a name may occur only
	// once among all of them.
	CClass*& place = classes[description.Name];
	Verify(place == nullptr, "two classes are called " + Utf8Str(description.Name));
	// The mark is copied from the parent at this moment. A parent marked later would leave the
	// children it already has unmarked.
	if (description.Parent != nullptr && description.Parent->IsGrammatical) {
		description.IsGrammatical = true;
		description.IsNormal = false;
	}
	// The map, the Parent fields and the words keep plain pointers to classes, so a class must
	// stay at its address while others are added.
	place = &Classes.Add(std::move(description));
	return *place;
}

CLanguage::CClass& CLanguage::findClass(std::u16string_view name, CClass::TType type)
{
	const auto found = classes.find(name);
	// The type must fit as well: Meaning doesn't find a word's class, and neither Meaning nor
	// LexicalClass finds a derivate.
	Verify(found != classes.end() && found->second->Type == type, "no such class: " + Utf8Str(name));
	return *found->second;
}

CWords CWords::Unusual() const
{
	// Changes a copy, so the set it was called on can go on adding usual words. UsedAs and
	// OfOneForm work alike.
	CWords words = *this;
	words.isUsual = false;
	return words;
}

CWords CWords::UsedAs(std::u16string_view grammeme) const
{
	CWords words = *this;
	// Replaces an earlier use instead of adding to it.
	words.use = {language.Grammar.Grammeme(grammeme)};
	return words;
}

CWords CWords::OfOneForm() const
{
	CWords words = *this;
	words.hasForms = false;
	return words;
}

bool CWords::Include(std::u16string_view lemma) const
{
	// Sees only words stored by add, not those from Another or AnotherForm.
	return language.lexemes.contains({std::u16string(lemma), grammemes});
}

CLanguage::CClass CWords::variantOf(std::u16string_view name) const
{
	CLanguage::CClass& meaning = language.Meaning(name);
	// The hyperonym, its scope and the pronoun mark are copied, so they must be set on the meaning
	// before its words are added. The name is still that of the meaning; addVariant puts the word
	// in front.
	return {.Name = std::u16string(name),
	        .Parent = &meaning,
	        .Type = CLanguage::CClass::TType::Lexical,
	        .Grammemes = use,
	        .Hyperonym = meaning.Hyperonym,
	        .HyperonymScope = meaning.HyperonymScope,
	        .IsRepresentative = isUsual,
	        .IsTranslationViaParentAllowed = true,
	        .IsPronoun = meaning.IsPronoun};
}

DictionaryWriter::CLexemeDescription& CWords::operator()(std::u16string_view lemma, CLanguage::TNames meanings) const
{
	std::vector<CLanguage::CClass> variants;
	for (const std::u16string_view name : meanings)
		variants.push_back(variantOf(name));
	return add(lemma, std::move(variants));
}

DictionaryWriter::CLexemeDescription& CWords::Mean(std::u16string_view lemma, std::u16string_view meaning,
                                                   std::u16string_view company) const
{
	// The company follows the lemma directly and must bring its own space: "look", " after" and
	// LookingAfter give "look after/LookingAfter". Without company, a meaning the word already has
	// would fail as a duplicate name.
	CLanguage::CClass& variant = addVariant(std::u16string(lemma) + std::u16string(company), variantOf(meaning));
	const auto known = language.lexemes.find({std::u16string(lemma), grammemes});
	// An unknown word is first added without meanings, so that both cases get the variant in the
	// same way.
	DictionaryWriter::CLexemeDescription& lexeme = known == language.lexemes.end() ? add(lemma, {}) : *known->second;
	DictionaryWriter::CLexemes::AddVariant(lexeme, variant);
	return lexeme;
}

DictionaryWriter::CLexemeDescription& CWords::Another(std::u16string_view lemma, std::u16string_view lexicalClass) const
{
	// Shares the class of the existing word instead of making one, and marks it as bad for
	// synthesis for this lemma only.
	CLanguage::CClass* const meaning = &language.LexicalClass(lexicalClass);
	return language.Lexemes.Add({.Lemma = std::u16string(lemma),
	                             .Grammemes = grammemes,
	                             .LexicalVariants = {meaning},
	                             .BadVariantsForSynthesis = {meaning},
	                             .IsFlective = true});
}

DictionaryWriter::CLexemeDescription& CWords::AnotherForm(std::u16string_view text,
                                                          CLanguage::CClass& lexicalClass) const
{
	DictionaryWriter::CLexemeDescription& lexeme =
		language.Lexemes.Add({.Lemma = std::u16string(text), .Grammemes = grammemes});
	DictionaryWriter::CLexemes::AddVariant(lexeme, lexicalClass);
	return lexeme;
}

DictionaryWriter::CLexemeDescription& CWords::Derive(std::u16string_view lemma, std::u16string_view lexicalClass) const
{
	// The parent is the other word's class, not its meaning, so names nest: "sleep" derived from
	// "sleep/Sleeping" is called "sleep/sleep/Sleeping".
	return add(lemma, {{.Name = std::u16string(lexicalClass),
	                    .Parent = &language.LexicalClass(lexicalClass),
	                    .Type = CLanguage::CClass::TType::Derivate,
	                    .Grammemes = use,
	                    .IsTranslationViaParentAllowed = true}});
}

DictionaryWriter::CLexemeDescription& CWords::Nominalize(std::u16string_view lemma,
                                                         std::u16string_view lexicalClass) const
{
	DictionaryWriter::CLexemeDescription& noun = Derive(lemma, lexicalClass);
	// Derive has just made this word with exactly one variant, so front() is there and belongs to
	// the noun alone.
	noun.LexicalVariants.front()->Semantemes = language.Semantemes.Semantemes({u"Timeless"});
	return noun;
}

CLanguage::CClass& CWords::addVariant(std::u16string_view word, CLanguage::CClass variant) const
{
	variant.Name = std::u16string(word) + u"/" + variant.Name;
	variant.IsSpecial = word.starts_with(u'#'); // such a word is the less likely the longer it is
	return language.addClass(std::move(variant));
}

DictionaryWriter::CLexemeDescription& CWords::add(std::u16string_view lemma,
                                                  std::vector<CLanguage::CClass> meanings) const
{
	DictionaryWriter::CLexemeDescription lexeme = {.Lemma = std::u16string(lemma), .Grammemes = grammemes};
	lexeme.IsFlective = hasForms;
	for (CLanguage::CClass& meaning : meanings)
		lexeme.LexicalVariants.push_back(&addVariant(lemma, std::move(meaning)));
	DictionaryWriter::CLexemeDescription& added = language.Lexemes.Add(std::move(lexeme));
	// Keeps the first word under a key. A later one with the same lemma and grammemes is still
	// added to the dictionary, but Mean goes on extending the first.
	language.lexemes.try_emplace({added.Lemma, grammemes}, &added);
	return added;
}
