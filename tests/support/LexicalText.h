#pragma once

#include "base/ObjectRegistry.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "lexical/models/LexicalModel.h"

#include <gtest/gtest.h>

// What models need to read texts of a language: its morphology, and the sample dictionary if it is wanted.
class CLexicalTools {
public:
	enum class TDictionary { None, Sample };

	explicit CLexicalTools(std::uint16_t language, TDictionary dictionaryKind = TDictionary::Sample)
	{
		const auto morphology = CreateObject<Morphology::IEngine>(u"MorphologyEngine.5")->GetLanguage(language);
		if (dictionaryKind == TDictionary::Sample) {
			dictionary = GetSemanticDictionary(language);
			convertor.Build(&dictionary.Get(), morphology);
		}
		const CSemanticDictionary* used = dictionary ? &dictionary.Get() : nullptr;
		context = MakeObject<LexicalAnalyser::CDictionaryContext>(morphology, used, dictionary ? &convertor : nullptr);
	}
	CLexicalTools(const CPtr<const Morphology::ILanguage>& morphology, const CSemanticDictionary& dictionary)
	{
		convertor.Build(&dictionary, morphology);
		context = MakeObject<LexicalAnalyser::CDictionaryContext>(morphology, &dictionary, &convertor);
	}
	CLexicalTools(const CLexicalTools&) = delete;
	CLexicalTools& operator=(const CLexicalTools&) = delete;

	const CPtr<LexicalAnalyser::CDictionaryContext>& Context() const { return context; }

private:
	CSemanticDictionaryPtr dictionary;
	CGrammarValueConvertor convertor;
	CPtr<LexicalAnalyser::CDictionaryContext> context;
};

// The segments that models find in a text, which begins at some position of a document. They are asked at every
// position where a segment ends.
class CLexicalText {
public:
	static constexpr int Begin = 100;

	CLexicalText(const CLexicalTools& tools, CEngineTextWithFormatting text)
		: Structure(Begin, std::move(text), tools.Context()->Language)
	{
	}
	CLexicalText(const CLexicalTools& tools, std::u16string_view text)
		: CLexicalText(tools, CEngineTextWithFormatting(text))
	{
	}

	CLexicalStructure Structure;

	CLexicalText& Read(std::initializer_list<CLexicalModel*> models)
	{
		for (int position = Structure.GetBegin(); position < Structure.GetEnd(); ++position) {
			if (position != Structure.GetBegin() && Structure.GetIncoming(position).empty())
				continue;
			for (CLexicalModel* model : models) {
				if (model->IsApplicable(Structure, position))
					model->AddSegments(position, Structure);
			}
		}
		return *this;
	}

	// "0-5 Number #Number" for each segment from its begin to its end in the text, in the order of the graph.
	std::string Segments() const
	{
		std::string text;
		for (int position = Structure.GetBegin(); position <= Structure.GetEnd(); ++position) {
			for (const CLexicalSegment* segment : Structure.GetOutgoing(position))
				text += (text.empty() ? "" : ", ") + Text(*segment);
		}
		return text;
	}

	static std::string Text(const CLexicalSegment& segment)
	{
		std::string text = std::to_string(segment.Begin - Begin) + "-" + std::to_string(segment.End - Begin) + " " +
		                   Utf8Str(GetSegmentKindName(segment.Kind));
		if (!segment.Lemma.empty())
			text += " " + Utf8Str(segment.Lemma);
		return segment.IsRare ? text + " rare" : text;
	}
};
