#pragma once

// How words of one alphabet are written in another, as rules of ICU for words in small letters. Of several that fit a
// place the first one holds. What stands before a brace is rewritten already.
namespace Transliteration {

inline constexpr const char16_t EnglishToRussian[] = uR"(
$consonant = [bcdfghjklmnpqrstvwxz];

^ { kn > н;
^ { wr > р;
^ { ts > ц;
chr > кр;
shch > щ;
tch > ч;
sch > ш;
sh > ш;
ch > ч;
ck > к;
ph > ф;
th > т;
wh > у;
kh > х;
zh > ж;
qu > кв;
dge } $ > дж;
gh } $ > ;

igh > ай;
ea > и;
ee > и;
oo > у;
ou > у;
ow > оу;
ai > ей;
ay > ей;
ei > ей;
ey } $ > и;
ey > ей;
ie } $ > и;
ew > ью;
au > о;
aw > о;
oi > ой;
oy > ой;
ya > я;
ye > е;
yo > йо;
yu > ю;

a } $consonant e $ > ей;
i } $consonant e $ > ай;
o } $consonant e $ > оу;
u } $consonant e $ > ю;
[аеийоуюя] [бвгджзклмнпрстфхцчш]+ { e } $ > ;
^ { e > э;

a > а;
b > б;
c } [eiy] > с;
c > к;
d > д;
e > е;
f > ф;
g } e $ > дж;
g > г;
h > х;
i > и;
j > дж;
k > к;
l > л;
m > м;
n > н;
o > о;
p > п;
q > к;
r > р;
s > с;
t > т;
u > у;
v > в;
w > у;
x > кс;
y > и;
z > з;
)";

inline constexpr const char16_t RussianToEnglish[] = uR"(
ий } $ > y;
ый } $ > y;
кс > x;
дж > j;
ье > ye;
ъе > ye;
жё > zhe;
чё > che;
шё > she;
щё > shche;
[aeiouy] { е > ye;
^ { е > ye;

а > a;
б > b;
в > v;
г > g;
д > d;
е > e;
ё > yo;
ж > zh;
з > z;
и > i;
й > y;
к > k;
л > l;
м > m;
н > n;
о > o;
п > p;
р > r;
с > s;
т > t;
у > u;
ф > f;
х > kh;
ц > ts;
ч > ch;
ш > sh;
щ > shch;
ъ > ;
ы > y;
ь > ;
э > e;
ю > yu;
я > ya;
)";

} // namespace Transliteration
