/*
 * Builds the two fixed lists of companies, consignors and consignees, and computes their taxpayer
 * numbers. Ten groups are crossed with ten cities by `companies_of`, which asks `taxpayer_number`
 * for a number for each company. Each list is made at the first call of its function and kept in a
 * static there, so callers may hold references to its entries. Nothing is random: every run yields
 * the same companies.
 */
#include "samples/sample_parties.h"

#include <array>

namespace {

struct group
{
    const char *brand, *trade;
    const char *goods = "";
};

// clang-format off
constexpr group senders[] = {
    {"澄珀", "钢铁", "冷轧钢卷"}, {"岱稷", "水泥", "袋装水泥"}, {"榆朔", "纸业", "瓦楞纸板"}, {"霁禾", "食品", "罐头食品"}, {"泓砚", "陶瓷", "卫生陶瓷"},
    {"苍珩", "机械", "机床配件"}, {"曜梧", "电器", "家用电器"}, {"沐岑", "纺织", "棉纱"},     {"槿川", "化肥", "复合肥"},   {"砺桐", "玻璃", "浮法玻璃"},
};
constexpr group receivers[] = {
    {"颂垚", "建材"}, {"翎岳", "商贸"}, {"皓莳", "家居"}, {"朔檀", "五金"}, {"绛溪", "服饰"},
    {"珞璟", "百货"}, {"峤晟", "汽车配件"}, {"芃润", "粮油"}, {"昶稞", "农资"}, {"祺麓", "印务"},
};
// clang-format on

struct city
{
    const char *name, *district;
};
// clang-format off
constexpr city cities[] = {{"北京", "110105"}, {"天津", "120104"}, {"石家庄", "130102"}, {"济南", "370102"}, {"郑州", "410105"},
                           {"武汉", "420102"}, {"南京", "320102"}, {"杭州", "330102"},   {"西安", "610102"}, {"成都", "510104"}};
// clang-format on

QString two_digits(int number) { return QString("%1").arg(number, 2, 10, QChar('0')); }

/// Each group has a parent company and four subsidiaries in other cities.
std::vector<sample_party> companies_of(const group (&groups)[10], int first_organisation)
{
    // Its growing size also numbers the companies: the senders get the organisations 99300100 to
    // 99300149, so the receivers' start at 99300200 leaves no overlap.
    std::vector<sample_party> found;
    for (int i = 0; i < int(std::size(groups)); ++i) {
        const group &one = groups[i];
        for (int branch = 0; branch < 5; ++branch) {
            // Steps of two keep a group's five companies in different cities: the last group (i =
            // 9) takes cities 9, 1, 3, 5 and 7.
            const city &at = cities[(i + 2 * branch) % std::size(cities)];
            const QString own = QString(one.brand) + one.trade;
            // clang-format off
            found.push_back({
                .code = two_digits(i + 1) + (branch == 0 ? "" : two_digits(branch)),
                .name = branch == 0 ? own + "集团有限公司" : at.name + own + "有限公司",
                .number = taxpayer_number(at.district, first_organisation + int(found.size())),
                .city = at.name,
                .goods = one.goods,
            });
            // clang-format on
        }
    }
    return found;
}

} // namespace

const std::vector<sample_party> &consignors()
{
    static const std::vector<sample_party> all = companies_of(senders, 99300100);
    return all;
}

const std::vector<sample_party> &consignees()
{
    static const std::vector<sample_party> all = companies_of(receivers, 99300200);
    return all;
}

QString taxpayer_number(const QString &district, int organisation)
{
    // The check character makes the weighted sum divisible by 11, with X for ten. For 99300100 the
    // sum is 27 + 63 + 27 + 8 = 125, the remainder 4, and the character at index 4 is 7.
    constexpr std::array weights {3, 7, 9, 10, 5, 8, 4, 2};
    const QString digits = QString("%1").arg(organisation, 8, 10, QChar('0'));
    int sum = 0;
    for (int i = 0; i < int(weights.size()); ++i) sum += weights[i] * digits[i].digitValue();
    return district + digits + QChar("0X987654321"[sum % 11]);
}
