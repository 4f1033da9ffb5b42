/*
 * Describes a small Japanese dictionary in code, through the containers inherited from the
 * writer's dictionary. The constructor first sets up grammatical categories, then words,
 * punctuators, phrase rules and sentence rules. Later steps build on earlier ones: words take
 * their part of speech from the grammar, and sentence patterns name the punctuators. The parts are
 * tied together by names in strings and by pointers to classes and lexemes, so a renamed entry has
 * to be renamed wherever it is mentioned.
 */
#pragma once

#include "support/CompiledDictionary.h"
#include "support/Languages.h"

// The words of the Japanese lexicon, its punctuation, and a grammar for "白い猫が魚を食べる。". A test may add to it,
// and then compiles or installs it. The morphology has two words more: "鳥" and "歩く".
class CJapaneseDictionary : public DictionaryWriter::CDictionary {
public:
	using CClass = DictionaryWriter::CClassDescription;

	// The class members are initialised in the order of their declaration, so Anything has to stay
	// before the classes that point to it as their parent. They refer to entries inside Classes,
	// which must keep their place while words add more classes.
	CClass& Anything = Classes.Add({.Name = u"Anything"});
	CClass& Thing = Classes.Add({.Name = u"Thing", .Parent = &Anything});
	CClass& Process = Classes.Add({.Name = u"Process", .Parent = &Anything});
	CClass& Property = Classes.Add({.Name = u"Property", .Parent = &Anything});
	CClass& Text = Classes.Add({.Name = u"Text", .Parent = &Anything});
	// It has no parent and so stands apart from Anything. The particles are put under it and take
	// over both of its flags.
	CClass& Marker = Classes.Add({.Name = u"Marker", .IsNormal = false, .IsGrammatical = true});

	explicit CJapaneseDictionary(std::uint16_t language = Japanese) : CDictionary(language)
	{
		using enum TGrammarCategoryKind;
		Header.GrammaticalRootClass = Marker.Number;
		// A part of speech has to be listed here before AddWord can give it to a word; the
		// conditions of the paradigms below use the same names.
		Header.PartOfSpeechCategory =
			Grammar.AddCategory({u"PartOfSpeech",
		                         ClassifyingForLexeme,
		                         {u"Noun", u"Verb", u"Adjective", u"Adverb", u"Pronoun", u"Particle", u"Sentence"}});
		Grammar.AddCategory({u"Tense", Morphological, {u"Present", u"Past"}});
		describeWords();
		describePunctuation();
		describePhrases();
		describeSentences();
	}

	// A word with one meaning.
	DictionaryWriter::CLexemeDescription& AddWord(std::u16string lemma, std::u16string_view partOfSpeech,
	                                              CClass& parent)
	{
		// The part of speech is in the name because one lemma may be added several times:
		// "#UnknownWord" gives "#UnknownWord/Noun", "#UnknownWord/Verb" and two more. The flags
		// come from the parent, so words under Marker become grammatical without further ado.
		CClass& meaning = Classes.Add({.Name = lemma + u"/" + std::u16string(partOfSpeech),
		                               .Parent = &parent,
		                               .Type = CClass::TType::Lexical,
		                               .IsNormal = parent.IsNormal,
		                               .IsGrammatical = parent.IsGrammatical});
		// Lemmas with "#" in front stand for kinds of words or for whole constructions, and get no
		// inflection.
		return Lexemes.Add({.Lemma = lemma,
		                    .Grammemes = Grammar.Grammemes({partOfSpeech}),
		                    .LexicalVariants = {&meaning},
		                    .IsFlective = !lemma.starts_with(u'#')});
	}

private:
	// With spaces between them.
	void addWords(std::u16string_view partOfSpeech, CClass& parent, std::u16string_view lemmas)
	{
		// In "私 彼 これ" the words begin at 0, 2 and 4 and end at 1, 3 and 6; then begin is 7 and the
		// loop stops. Without the minimum, end would be npos after the last word, and npos + 1
		// would start again at 0. Two spaces in a row would add an empty word.
		for (std::size_t begin = 0, end; begin < lemmas.size(); begin = end + 1) {
			end = std::min(lemmas.find(u' ', begin), lemmas.size());
			AddWord(std::u16string(lemmas.substr(begin, end - begin)), partOfSpeech, parent);
		}
	}
	// Declares the role and at once allows the owner's class to have it filled by the filler's
	// class. Each call declares a new semantic slot, so a role's name is used for one call only.
	void addRole(CClass& owner, std::u16string name, const CClass& filler)
	{
		SemanticSlots.Add({.Name = name, .AllowsMultipleFilling = true});
		ClassSlots.Add(owner, {.Slot = name, .Fillings = {{.Classes = {&filler}}}});
	}

	void describeWords()
	{
		// Some nouns overlap in running text, which has no spaces: 東京都 can be divided into 東京 and
		// 都 or into 東 and 京都. Taking a short word out also takes away such readings.
		addWords(u"Noun", Thing, u"猫 犬 魚 本 水 花 庭 家 山 人 日 年 円 都 語 東 学生 大学 大学生 学校 先生 子供");
		addWords(u"Noun", Thing, u"少女 手紙 今日 日本 日本語 東京 京都 パン テレビ コーヒー");
		addWords(u"Verb", Process, u"食べる 見る 寝る いる 読む 飲む 住む 書く 行く 走る 作る 買う 言う だ");
		addWords(u"Adjective", Property, u"高い 白い 大きい 小さい 新しい");
		addWords(u"Adverb", Property, u"とても よく ゆっくり");
		addWords(u"Pronoun", Thing, u"私 彼 これ");

		addWords(u"Noun", Thing, u"#UnknownWord #ForeignWord #Acronym #Expression #Number #URL #EmergencyGap");
		addWords(u"Verb", Process, u"#UnknownWord");
		addWords(u"Adjective", Property, u"#UnknownWord");
		addWords(u"Adverb", Property, u"#UnknownWord");
	}

	void describePunctuation()
	{
		// Not every separator is a punctuator: "・", the round brackets and "-" are listed here but
		// have no entry below.
		Separators = u"。、・「」！？.,!?()-";
		// It has no written form. A sentence whose text just stops is closed by it, as the second
		// construction in describeSentences shows.
		Header.SentenceEndPunctuator = Punctuators.Add({.Name = u"SentenceEnd", .IsVirtual = true}).Number;
		Header.CommaPunctuator = Punctuators.Add({.Name = u"Comma", .Forms = {u"、", u","}}).Number;
		Punctuators.Add({.Name = u"Stop", .Forms = {u"。", u"！", u"？", u".", u"!", u"?"}});
		Punctuators.Add({.Name = u"OpeningQuote", .Forms = {u"「"}});
		Punctuators.Add({.Name = u"ClosingQuote", .Forms = {u"」"}});
	}

	// A noun takes its particle along, and a verb what stands before it.
	void describePhrases()
	{
		SurfaceSlots.Add({.Name = u"Particle", .CanBeLeft = false});
		// All particles share one surface slot, and each instance is bound to the class of one
		// particle. A noun can thus take any of them, whatever its role in the sentence.
		std::vector<DictionaryWriter::CSlotInstanceDescription> particles;
		for (const char16_t* const particle : {u"が", u"を", u"の", u"に", u"で", u"から", u"は", u"も", u"と", u"か"})
			particles.push_back({u"Particle", {}, AddWord(particle, u"Particle", Marker).LexicalVariants[0]});
		// Makes a role, a surface slot that carries it and an optional level with that slot, and
		// answers the level for a paradigm. Dependents may only stand on the left and may be
		// several: in the sentence above, 猫が and 魚を both fit Complement of 食べる, while 白い fits
		// Attribute of 猫.
		const auto addDependent = [&](std::u16string slot, CClass& owner, std::u16string role, const CClass& filler,
		                              std::u16string condition) {
			addRole(owner, role, filler);
			SurfaceSlots.Add({.Name = slot,
			                  .SemanticSlots = {role},
			                  .FillerCondition = std::move(condition),
			                  .AllowsMultipleFilling = true,
			                  .CanBeRight = false});
			return SyntParadigms.AddOptional({{slot}});
		};
		SyntParadigms.Add({.Name = u"Nouns",
		                   .Categories = {u"PartOfSpeech"},
		                   .Condition = u"Noun | Pronoun",
		                   .UniversalLevels = {addDependent(u"Attribute", Thing, u"Quality", Property, u"Adjective"),
		                                       SyntParadigms.AddOptional(particles)}});
		SyntParadigms.Add(
			{.Name = u"Verbs",
		     .Categories = {u"PartOfSpeech", u"Tense"},
		     .Condition = u"Verb",
		     .UniversalLevels = {addDependent(u"Complement", Process, u"Participant", Thing, u"Noun | Pronoun"),
		                         addDependent(u"Adverbial", Process, u"Manner", Property, u"Adverb")}});
		// These have no levels, so nothing can depend on them.
		SyntParadigms.Add(
			{.Name = u"Others", .Categories = {u"PartOfSpeech"}, .Condition = u"Adjective | Adverb | Particle"});
	}

	void describeSentences()
	{
		const auto* const sentence = &AddWord(u"#Sentence", u"Sentence", Text);
		// One construction ends at a written stop, the other at the virtual end, so the last
		// sentence may lack its "。". Stop isn't part of the content, so a stop outside a quotation
		// can't be inside a sentence.
		for (const char16_t* const end : {u"Stop", u"SentenceEnd"}) {
			BracketedConstructions.Add({.Name = u"SentenceBefore" + std::u16string(end),
			                            .Content = u"[Word Comma Quotation]+",
			                            .RightBracket = end,
			                            .Lexeme = sentence,
			                            .IsMainSentence = true,
			                            .MaxWordCount = 150});
		}
		// Here stops are allowed, so 「食べる。」 stays one quotation within its sentence. Quotation
		// isn't in its own content, so quotations don't nest.
		BracketedConstructions.Add({.Name = u"Quotation",
		                            .Content = u"[Word Comma Stop]+",
		                            .LeftBracket = u"OpeningQuote",
		                            .RightBracket = u"ClosingQuote",
		                            .Lexeme = &AddWord(u"#Quotation", u"Sentence", Text)});
		// Both "#Sentence" and "#Quotation" have meanings under Text, so this one role serves the
		// two of them.
		addRole(Text, u"Content", Process);

		SurfaceSlots.AddClass({.Name = u"Inside", .IsInternal = true});
		SurfaceSlots.Add({.Name = u"Clause",
		                  .Class = u"Inside",
		                  .SemanticSlots = {u"Content"},
		                  .FillerCondition = u"Verb",
		                  .IsInner = true});
		// Unlike Clause it has no condition and no role, so it also takes pieces that aren't
		// verbs, and several of them.
		SurfaceSlots.Add({.Name = u"Fragment", .Class = u"Inside", .AllowsMultipleFilling = true, .IsInner = true});
		Grammar.AddCategory({u"Contents", TGrammarCategoryKind::UniversalSyntactic, {u"Filled"}});
		SyntParadigms.Add(
			{.Name = u"Sentences",
		     .Categories = {u"PartOfSpeech"},
		     .Condition = u"Sentence",
		     .UniversalLevels = {SyntParadigms.AddLevel(u"Contents", {{u"Filled", {{u"Clause"}, {u"Fragment"}}}})}});
	}
};
