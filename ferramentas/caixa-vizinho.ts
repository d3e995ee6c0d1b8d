// Another register of the store: it asks for the open quotes whenever it is told to. A process of its own, since
// threads of one process hold each other up whenever they take memory.
const [endereco, headers] = JSON.parse(process.argv[2]!) as [string, Record<string, string>];
process.on('message', async () => {
  const resposta = await fetch(`${endereco}/davs`, { headers });
  const { davs } = (await resposta.json()) as { davs?: unknown[] };
  process.send?.(davs?.length ?? 0);
});
