/*
 * A wide table is hard to read on a phone: each of its rows becomes a card, with the column's name beside each value.
 */
for (const table of document.querySelectorAll('.table-scroll table')) {
  const [head, ...rows] = table.rows
  const headers = [...(head?.querySelectorAll('th') ?? [])].map(cell => cell.textContent.trim())
  if (!headers.length) continue

  const list = make('info-list')
  for (const row of rows) {
    const [first, ...cells] = row.cells
    if (!first) continue
    const card = make('info-card', make('info-card-title', first.textContent.trim()))
    cells.forEach((cell, place) => {
      const filled = cell.textContent.trim() !== ''
      const value = filled
        ? make('info-value', ...[...cell.childNodes].map(node => node.cloneNode(true)))
        : make('info-value empty-value', '未涉及')
      card.append(make('info-row', make('info-label', headers[place + 1] ?? '说明'), value))
    })
    list.append(card)
  }
  table.closest('.table-scroll').replaceWith(list)
}

function make(name, ...content) {
  const element = document.createElement('div')
  element.className = name
  element.append(...content)
  return element
}
