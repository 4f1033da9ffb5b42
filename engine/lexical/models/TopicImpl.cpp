#include "lexical/models/TopicImpl.h"

#include "dictionary/SemanticDictionary.h"

CArray<CPtr<SembraEngine::ITopic>> CollectAvailableTopics(const CSemanticDictionary* first,
                                                          const CSemanticDictionary* second)
{
	CArray<CPtr<SembraEngine::ITopic>> topics;
	// A lone second dictionary takes the first one's place; with none the list stays empty.
	if (first == nullptr)
		std::swap(first, second);
	if (first == nullptr)
		return topics;
	for (const CPragmaticClass* record : first->PragmaticClasses()) {
		const CPtr<CTopicImpl> topic = MakeObject<CTopicImpl>(*record, record->IsAvailable());
		topic->AddName(first->GetLanguage(), record->GetName());
		// The record's number is the index in the second dictionary, so both must number their
		// classes alike.
		if (second != nullptr && second != first)
			topic->AddName(second->GetLanguage(), second->PragmaticClasses()[record->GetNumber()]->GetName());
		topics.push_back(topic);
	}
	return topics;
}

CArray<std::uint16_t> GetTopicIds(std::span<const CPtr<SembraEngine::ITopic>> topics)
{
	CArray<std::uint16_t> ids;
	for (const CPtr<SembraEngine::ITopic>& topic : topics) {
		Verify(static_cast<bool>(topic), "one of the selected topics is missing");
		ids.push_back(topic->GetId());
	}
	return ids;
}
