#pragma once

#include "dictionary/SemanticDictionary.h"

class CAlternativeImplementationRule;
class CCollocation;
class CGrammemeSynthesisRule;
class CSemanticSlot;
class CSyntParadigmLevel;
class CTranslationRule;
class CXmlLog;

// A lexical function gives a word another one that goes with it: a big error is a "gross" one. The value stands in one
// slot of the class, the argument in another one.
class CLexicalFunctionArgument : public CDictionaryRecord {
public:
	std::uint16_t GetArgumentSlot() const { return argumentSlot; }
	std::uint16_t GetValueSlot() const { return valueSlot; } // may be undefined
	std::span<const std::int32_t> GetArgumentClasses() const { return ResolveList<std::int32_t>(this, classes); }

private:
	std::uint16_t argumentSlot;
	std::uint16_t valueSlot;
	std::int32_t classes;
};
static_assert(sizeof(CLexicalFunctionArgument) == 8);

// The transformation rules of a class.
class CSemanticClassRules : public CDictionaryRecord {
public:
	auto& GetAlternativeImplementationRules() const { return list<CAlternativeImplementationRule>(implementation); }
	auto& GetGrammemeSynthesisRules() const { return list<CGrammemeSynthesisRule>(grammemeSynthesis); }
	auto& GetTranslationRules() const { return list<CTranslationRule>(translation); }

private:
	std::int32_t implementation;
	std::int32_t grammemeSynthesis;
	std::int32_t translation;

	template <class T>
	const CObjectList<T>& list(std::int32_t reference) const
	{
		return CObjectList<T>::Resolve(this, reference);
	}
};
static_assert(sizeof(CSemanticClassRules) == 12);

// What words can mean. Semantic classes form a tree. Below them stand lexical classes, the meanings of single words,
// and below those their derivates. All of them are classes and have numbers of one kind; parents have lower numbers
// than their children.
class CSemanticClass : public CDictionaryRecord {
public:
	enum class TType { Semantic, Lexical, Derivate };
	enum class THyperonymType { None, Hyperonym, Pronoun, UnknownWord };
	static constexpr int NoLexicalCoreSlot = 0x7FFF;

	std::int32_t GetNumber() const { return number; }
	std::int32_t GetParentNumber() const { return parent; } // may be undefined
	const CSemanticClass* GetParent() const { return CSemanticDictionary::Of(this).GetClass(parent); }

	TType GetType() const { return static_cast<TType>(type); }
	// The meaning of a word: a lexical class or a derivate.
	bool IsLexical() const { return type != 0; }

	// The tree above the class, ascending. A semantic class counts as its own ancestor. The list of a lexical class
	// begins with its parent, that of a derivate with the parent of its parent: they share them.
	std::span<const std::int32_t> GetStoredAncestors() const { return ResolveList<std::int32_t>(this, ancestors); }
	// The numbers of all classes above this one and its own, ascending.
	void GetAncestors(CArray<std::int32_t>& numbers) const;
	void GetAncestorClasses(CArray<const CSemanticClass*>& classes) const; // appends them
	// Whether the class of this number is among them.
	bool HasAncestor(std::int32_t classNumber) const
	{
		// Branches on the way would be a coin toss each.
		const std::span<const std::int32_t> stored = GetStoredAncestors();
		const std::int32_t* candidate = stored.data();
		for (std::size_t count = stored.size(); count > 1; count -= count / 2)
			candidate += candidate[count / 2] <= classNumber ? count / 2 : 0;
		return (!stored.empty() && *candidate == classNumber) ||
		       (IsLexical() && (classNumber == number || classNumber == parent));
	}
	// Lists of classes stand for everything below them. Their numbers ascend.
	bool IsInClassList(std::span<const std::int32_t> classes) const;
	bool IsAncestorOfAnyListed(std::span<const std::int32_t> classes) const;

	// The semantic class from which a word has its meaning; itself for one that is no word's.
	const CSemanticClass& GetSemanticClass() const;
	// The semantic class that speaks for this one in every language: the nearest that is not translated via its parent.
	const CSemanticClass& GetLinkedClass() const;

	std::span<const std::int32_t> GetChildren() const { return ResolveList<std::int32_t>(this, children); }
	// The lexical classes below this one, at any depth.
	int GetLexicalChildrenCount() const { return lexicalChildrenCount; }
	// The children that may stand for their parent.
	std::span<const std::int32_t> GetRepresentatives() const
	{
		return ResolveList<std::int32_t>(this, representatives);
	}
	// Appends them, each followed by its own ones.
	void CollectLinkedObjectsRecursively(CArray<const CSemanticClass*>& classes) const;
	// Whether the class stands for one above it or for itself: every class on the way must stand for its parent.
	bool HasRepresentativeAncestor(std::int32_t classNumber) const;
	bool IsRepresentedBy(const CSemanticClass& ancestor) const { return HasRepresentativeAncestor(ancestor.number); }
	// The same for the parent where a translation may go through it, and so on upwards.
	bool IsRepresentedByOrViaParent(const CSemanticClass& ancestor) const;
	// Whether one of the listed classes stands for this one, or for a parent through which a translation may go.
	bool IsRepresentedByAnyListed(std::span<const std::int32_t> classes) const;
	// Of a lexical class or a derivate: the numbers of the words that can mean it, ascending.
	std::span<const std::int32_t> GetLexemes() const { return ResolveList<std::int32_t>(this, lexemes); }

	bool IsUnderConstruction() const { return isUnderConstruction; }
	bool IsRepresentative() const { return isRepresentative; }
	bool IsTranslationViaParentAllowed() const { return isTranslationViaParentAllowed; }
	bool IsNormal() const { return isNormal; }
	bool IsGrammatical() const { return isGrammatical; }
	bool IsPronoun() const { return isPronoun; }
	bool IsControlled() const { return isControlled; }
	bool IsSpecial() const { return isSpecial; }
	// A semantic class may be a lexical function, another class the value of one.
	bool IsLexicalFunction() const { return isLexicalFunction && !IsLexical(); }
	bool IsLexicalFunctionValue() const { return isLexicalFunction && IsLexical(); }
	bool IsIdiomatic() const { return isIdiomatic; }
	bool IsAutomatic() const { return isAutomatic; }
	bool CanBeReferentiallyControlled() const { return canBeReferentiallyControlled; }
	bool IsUserClass() const { return isUserClass; }

	THyperonymType GetHyperonymType() const { return static_cast<THyperonymType>(hyperonymType); }
	std::int32_t GetHyperonymScope() const { return hyperonymScope; } // a class, may be undefined
	std::span<const std::int32_t> GetPossibleHyperonyms() const
	{
		return ResolveList<std::int32_t>(this, possibleHyperonyms);
	}
	std::span<const std::int32_t> GetPolysemicObjects() const
	{
		return ResolveList<std::int32_t>(this, polysemicObjects);
	}
	std::span<const std::int32_t> GetMainPolysemicObjects() const
	{
		return ResolveList<std::int32_t>(this, mainPolysemicObjects);
	}

	// Ascending, so that the semantemes or grammemes of a category stand together.
	std::span<const TSemanteme> GetSemantemes() const { return shortList(semantemes); }
	std::span<const TSemanteme> GetDescendantsSemantemes() const { return shortList(descendantsSemantemes); }
	std::span<const TGrammeme> GetClassifyingGrammemes() const { return shortList(classifyingGrammemes); }
	std::span<const std::uint16_t> GetPragmaticClasses() const
	{
		return ResolveList<std::uint16_t>(this, pragmaticClasses);
	}

	// Sorted by slot number.
	const CObjectList<CSemanticSlot>& GetSemanticSlots() const { return list<CSemanticSlot>(semanticSlots); }
	// The slot through which the class is the lexical core of a phrase; none if it is not.
	const CSemanticSlot* GetLexicalCoreSlot() const
	{
		return lexicalCoreSlot == NoLexicalCoreSlot ? nullptr : GetSemanticSlots()[lexicalCoreSlot];
	}
	int GetLexicalCoreSlotIndex() const { return lexicalCoreSlot; }
	// The numbers of those that must be filled.
	void CollectFlaggedSlots(CArray<std::uint16_t>& slots) const;
	std::span<const CLexicalFunctionArgument> GetLexicalFunctionArguments() const
	{
		return ResolveList<CLexicalFunctionArgument>(this, lexicalFunctionArguments);
	}

	// Levels of its own: they take the place of those that its paradigms have for the same category.
	const CObjectList<CSyntParadigmLevel>& GetPrivateParadigmLevels() const
	{
		return list<CSyntParadigmLevel>(privateParadigmLevels);
	}
	const CSemanticClassRules* GetRules() const { return ResolveOptionalReference<CSemanticClassRules>(this, rules); }

	const CObjectList<CCollocation>& GetCollocations() const { return list<CCollocation>(collocations); }
	bool InheritsCollocations() const { return inheritsCollocations; }                        // those of its parent
	const CObjectList<CCollocation>& GetTerms() const { return list<CCollocation>(terms); }   // of a semantic class
	const CObjectList<CCollocation>& GetIdioms() const { return list<CCollocation>(idioms); } // of the others

private:
	std::int32_t number;
	std::int32_t parent;

	std::uint16_t type : 2;
	std::uint16_t isUnderConstruction : 1;
	std::uint16_t isRepresentative : 1;
	std::uint16_t hyperonymType : 2;
	std::uint16_t isTranslationViaParentAllowed : 1;
	std::uint16_t isNormal : 1;
	std::uint16_t isGrammatical : 1;
	std::uint16_t isPronoun : 1;
	std::uint16_t isControlled : 1;
	std::uint16_t isSpecial : 1;
	std::uint16_t isLexicalFunction : 1;
	std::uint16_t isIdiomatic : 1;
	std::uint16_t isAutomatic : 1;
	std::uint16_t canBeReferentiallyControlled : 1;

	std::uint16_t lexicalCoreSlot : 15;
	std::uint16_t isUserClass : 1;

	std::int32_t lexicalFunctionArguments;
	TObjectId semantemes;
	TObjectId descendantsSemantemes;
	TObjectId classifyingGrammemes;
	std::int32_t lexemes;
	std::int32_t representatives;
	std::int32_t privateParadigmLevels;
	std::int32_t ancestors;
	std::int32_t pragmaticClasses;
	std::int32_t semanticSlots;
	std::int32_t rules;
	std::int32_t collocations;
	std::int32_t terms;
	std::int32_t idioms;

	std::uint32_t lexicalChildrenCount : 20;
	std::uint32_t inheritsCollocations : 1;
	std::uint32_t unused : 11;

	std::int32_t children;
	std::int32_t hyperonymScope;
	std::int32_t possibleHyperonyms;
	std::int32_t polysemicObjects;
	std::int32_t mainPolysemicObjects;

	std::span<const std::uint16_t> shortList(TObjectId id) const
	{
		return ElementsOf(ResolveObjectId<CCountedArray<std::uint16_t>>(this, id));
	}
	template <class T>
	const CObjectList<T>& list(std::int32_t reference) const
	{
		return CObjectList<T>::Resolve(this, reference);
	}

	static void checkLayout()
	{
		static_assert(offsetof(CSemanticClass, lexicalFunctionArguments) == 12);
		static_assert(offsetof(CSemanticClass, classifyingGrammemes) == 24);
		static_assert(offsetof(CSemanticClass, ancestors) == 40);
		static_assert(offsetof(CSemanticClass, semanticSlots) == 48);
		static_assert(offsetof(CSemanticClass, idioms) == 64);
		static_assert(offsetof(CSemanticClass, hyperonymScope) == 76);
	}
};
static_assert(sizeof(CSemanticClass) == 92);

// Whether the class or one above it is among those that are listed.
inline bool IsLexicalClassInClassList(const CSemanticClass& lexicalClass, std::span<const std::int32_t> classes)
{
	return std::ranges::any_of(classes, [&](std::int32_t number) { return lexicalClass.HasAncestor(number); });
}

// A semantic class counts as its own descendant, and so do the meanings of words.
inline bool IsSemanticClassDescendantOf(const CSemanticClass& semanticClass, const CSemanticClass& ancestor)
{
	return semanticClass.HasAncestor(ancestor.GetNumber());
}

// The numbers of a class's ancestors and its own, as GetAncestors lists them, but without copying them. Empty for no
// class.
class CClassChain {
public:
	CClassChain(const CSemanticClass* semanticClass)
	{
		if (semanticClass == nullptr)
			return;
		ancestors = semanticClass->GetStoredAncestors();
		switch (semanticClass->GetType()) {
		case CSemanticClass::TType::Semantic:
			return;
		case CSemanticClass::TType::Derivate:
			own[ownCount++] = semanticClass->GetParentNumber();
			[[fallthrough]];
		case CSemanticClass::TType::Lexical:
			own[ownCount++] = semanticClass->GetNumber();
			return;
		}
		GenerateInternalError("no such type of class");
	}

	int Count() const { return static_cast<int>(ancestors.size()) + ownCount; }
	std::int32_t operator[](int index) const
	{
		const int ancestorCount = static_cast<int>(ancestors.size());
		return index < ancestorCount ? ancestors[index] : own[index - ancestorCount];
	}

private:
	std::span<const std::int32_t> ancestors; // those that the dictionary stores
	std::int32_t own[2];
	int ownCount = 0;
};

// The debug log. Without a title the class's name stands there.
void WriteSemanticClass(CXmlLog& log, const CSemanticClass* semanticClass,
                        std::optional<std::u16string_view> title = {});
void WriteLexicalFunctionArguments(CXmlLog& log, const CSemanticClass& semanticClass);
void WritePrivateParadigmLevels(CXmlLog& log, const CObjectList<CSyntParadigmLevel>& levels);
void WriteLexicalCoreSlotClass(CXmlLog& log, const CSemanticDictionary& dictionary, int slotClass);
void WriteClassifyingGrammemes(CXmlLog& log, const CSemanticDictionary& dictionary,
                               std::span<const TGrammeme> grammemes);
void WritePragmaticClasses(CXmlLog& log, const CSemanticDictionary& dictionary,
                           std::span<const std::uint16_t> pragmaticClasses);
// Without a name the elements stand in the node that is open.
void WriteCollocationList(CXmlLog& log, const CSemanticDictionary& dictionary,
                          const CObjectList<CCollocation>& collocations, std::u16string_view name = {});
