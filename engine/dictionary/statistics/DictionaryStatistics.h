/*
 * Bundles ten statistics objects, all built from one dictionary by one constructor. The members
 * are public and constant, so callers query them directly and none is replaced after construction.
 */
#pragma once

#include "dictionary/statistics/ConjunctionStatistics.h"
#include "dictionary/statistics/FrequencyStatistics.h"
#include "dictionary/statistics/LinkDistanceStatistics.h"
#include "dictionary/statistics/SlotFillingStatistics.h"
#include "dictionary/statistics/SurfaceSlotStatistics.h"
#include "dictionary/statistics/SurfaceSlotsCombinationsStatistics.h"
#include "dictionary/statistics/TopicStatistics.h"

// The statistics of a dictionary that syntax and synthesis ask, each table found once.
struct CDictionaryStatistics {
	// Members are built in the order of their declaration, which this list follows. The dictionary
	// has to outlive this object, since the frequency and conjunction statistics keep references
	// to its tables.
	explicit CDictionaryStatistics(const CSemanticDictionary& dictionary)
		: Frequencies(dictionary),
		  Topics(CTopicStatistics::Of(dictionary)),
		  LinkDistances(dictionary),
		  TreeLinks(dictionary),
		  Orders(dictionary),
		  SlotCombinations(dictionary),
		  Conjunctions(dictionary),
		  ConjunctedClasses(dictionary),
		  SlotPunctuation(dictionary),
		  SlotFillings(dictionary)
	{
	}

	const CFrequencyStatistics Frequencies;
	// Only a reference, unlike the other members: the object comes from Of and is not owned here.
	const CTopicStatistics& Topics;
	const CLinkDistanceStatistics LinkDistances;
	const CSlotStatistics TreeLinks;
	const CFormStatistics Orders;
	const CDictionarySurfaceSlotsCombinationsStatistics SlotCombinations;
	const CConjunctionStatistics Conjunctions;
	const CConjunctedClassStatistics ConjunctedClasses;
	const CSlotPunctuationStatistics SlotPunctuation;
	const CSlotFillingStatistics SlotFillings;
};
